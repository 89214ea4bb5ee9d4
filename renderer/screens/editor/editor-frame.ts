import { startPicker, stopPicker } from '@/api/engine/picker'
import { taskNotify } from '@/api/engine/triggers'
import { DESIGNER } from '@/app/route-names'
import { abortPickers } from '@/automation/picking/picker-connection'
import { closeProject, openProject } from '@/automation/project/document/open-project'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { onPageEvent } from '@/foundation/page/event-bus'
import { inject, onMounted, onUnmounted, provide, ref, type InjectionKey } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useSaveAndLeave } from './save-and-leave'

function usePickerService(): void {
  let isStarted = Promise.resolve(false)
  onMounted(() => {
    isStarted = startPicker().then(
      () => true,
      () => false,
    )
  })
  onUnmounted(abortPickers)
  onUnmounted(async () => (await isStarted) && stopPicker())
}

/** Opens the robot that the route names, for as long as the frame lives, and offers the way out. */
function openFrame() {
  const router = useRouter()
  const saving = useSavingStore()
  const { projectId, projectName, projectVersion, type } = useRoute().query
  const project = {
    id: String(projectId ?? ''),
    name: String(projectName ?? ''),
    version: Number(projectVersion) || 0,
    isComponent: type === 'component',
  }

  const hasFailed = ref(false)

  async function open(): Promise<void> {
    hasFailed.value = false
    await openProject(project).catch(() => (hasFailed.value = true))
  }

  const { leaveByBackButton, leaveByCloseButton } = useSaveAndLeave({
    save: saving.saveProject,
    hasUnsaved: () => saving.hasUnsaved,
    // A window that was opened on the editor has nothing to go back to.
    goBack: async () =>
      router.options.history.state.back ? router.back() : router.replace({ name: DESIGNER }),
  })
  onPageEvent('leaveEditor', () => void leaveByCloseButton())

  void open()
  void taskNotify({ event: 'login' })
  usePickerService()
  onUnmounted(closeProject)

  return { hasFailed, open, leave: leaveByBackButton }
}

const frameKey: InjectionKey<ReturnType<typeof openFrame>> = Symbol('editorFrame')

export const provideEditorFrame = () => provide(frameKey, openFrame())

export function useEditorFrame() {
  const frame = inject(frameKey)
  if (!frame) throw new Error('useEditorFrame works inside the editor only')
  return frame
}
