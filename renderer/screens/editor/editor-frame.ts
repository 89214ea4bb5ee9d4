import { startPicker, stopPicker } from '@/api/engine/picker'
import { taskNotify } from '@/api/engine/triggers'
import { ARRANGE, DESIGNER } from '@/app/route-names'
import { abortPickerOperations } from '@/automation/picking/picker-connection'
import { emitPageEvent } from '@/automation/project/document/document-events'
import { closeProject, openProject } from '@/automation/project/document/open-project'
import { useRobotWorkStore } from '@/automation/project/document/robot-work-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { createRequestQueue } from '@/foundation/helpers/request-queue'
import { onPageEvent } from '@/foundation/page/event-bus'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { useRouteBack } from '@/foundation/page/navigation'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { inject, onMounted, onUnmounted, provide, type InjectionKey } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useEditorExit } from './save-and-leave'

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    /** Emitted when the engine has crashed and a new engine was started. */
    engineReplaced: []
  }
}

let isEditorOpen = false
let isPickerRunning = false
const sendInOrder = createRequestQueue()

/**
 * If the editor is open, starts the engine's element picker, with which the user selects elements on the
 * screen. Otherwise stops the element picker. Sends the requests one after another, because the user may open
 * the next robot before the engine has responded.
 */
const startOrStopPicker = (isEngineNew = false) =>
  sendInOrder(async () => {
    const isNeeded = isEditorOpen
    if (isPickerRunning === isNeeded && !isEngineNew) return
    isPickerRunning = false
    await (isNeeded ? startPicker() : stopPicker())
    isPickerRunning = isNeeded
  }).catch(rethrowUnlessReported)

function usePickerService(): void {
  onMounted(() => {
    isEditorOpen = true
    void startOrStopPicker()
  })
  onPageEvent('engineReplaced', () => void startOrStopPicker(true))
  onUnmounted(() => {
    isEditorOpen = false
    abortPickerOperations()
    void startOrStopPicker()
  })
}

/**
 * Opens the robot that the current route specifies, and closes it when the editor is unmounted. Returns the
 * function for the back button of the editor.
 */
function createEditorFrame() {
  const router = useRouter()
  const saving = useSavingStore()
  const { projectId, projectName, projectVersion, type } = useRoute().query
  const project = {
    id: String(projectId ?? ''),
    name: String(projectName ?? ''),
    version: Number(projectVersion) || 0,
    isComponent: type === 'component',
  }

  const { mayLeave, leaveByBackButton, leaveByCloseButton } = useEditorExit({
    save: saving.saveProject,
    hasUnsaved: () => saving.hasUnsaved,
    // If the editor is the first screen of this window, there is no previous screen. Open the list of robots
    // to edit instead.
    goBack: () => (router.options.history.state.back ? useRouteBack() : router.replace({ name: DESIGNER })),
  })
  onPageEvent('leaveEditor', () => void leaveByCloseButton())
  registerUnsavedWork({
    route: ARRANGE,
    isDirty() {
      emitPageEvent('store-typed-text')
      return saving.hasUnsaved || saving.hasReplacedChanges()
    },
    saveOrAsk: async (_way, mayBeLost) => (!saving.hasReplacedChanges() || (await mayBeLost())) && mayLeave(),
    getWorkToKeep: useRobotWorkStore().getWorkToKeep,
    finishWithoutSession: saving.finishWithoutSession,
  })

  void openProject(project)
  void taskNotify({ event: 'login' })
  usePickerService()
  onUnmounted(closeProject)

  return { leave: leaveByBackButton }
}

const frameKey: InjectionKey<ReturnType<typeof createEditorFrame>> = Symbol('editorFrame')

export const openRobotOfRoute = (): void => provide(frameKey, createEditorFrame())

export function injectEditorExit(): { leave: () => Promise<void> } {
  const frame = inject(frameKey)
  if (!frame) throw new Error('injectEditorExit works inside the editor only')
  return frame
}
