import { debounce, isEqual } from 'es-toolkit'
import { reactive, ref } from 'vue'
import type { ProcessParameter } from '@/api/console/params'
import { useParameterStore } from '@/automation/project/document/parameter-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { createTurns } from '@/foundation/helpers/turns'
import { t } from '@/foundation/i18n/i18n'
import { ignoreTold } from '@/foundation/page/failures'
import { mayPass } from '@/foundation/transport/may-pass'
import { confirm, message } from '@/ui'

const SAVE_PAUSE_MS = 500

export type ParameterRow = ReturnType<typeof createParameterRow>

/** A parameter as it is being edited. Each has a pause of its own, so that no row's change displaces another's. */
export function createParameterRow(stored: ProcessParameter, isNameTaken: (name: string) => boolean) {
  const store = useParameterStore()
  const saving = useSavingStore()
  const draft = reactive({ ...stored })
  /** Apart from the draft, which must never be sent with half a name. */
  const typedName = ref(stored.varName)
  let saved = stored
  const inTurn = createTurns()

  async function send(): Promise<void> {
    const sent = { ...draft }
    if (isEqual(sent, saved)) return
    try {
      await store.updateParameter(sent, saved)
      saved = sent
    } catch (error) {
      // The flow still uses the old name. After silence the service may have the new one, which is sent once more.
      if (!mayPass(error) && draft.varName === sent.varName && sent.varName !== saved.varName) {
        typedName.value = draft.varName = saved.varName
      }
      throw error
    }
  }

  // A request that fails has said why.
  const save = debounce(() => void inTurn(send).catch(ignoreTold), SAVE_PAUSE_MS, {
    edges: ['leading', 'trailing'],
  })

  /** Also what could not be saved before; the robot's own save waits for it. */
  function saveNow(): void {
    save.cancel()
    // A hotkey doesn't leave the field that is being typed in.
    if (typedName.value && !isNameTaken(typedName.value)) draft.varName = typedName.value
    if (!isEqual({ ...draft }, saved)) {
      saving.beforeNextSave(inTurn(send), draft.varName).catch(ignoreTold)
    }
  }

  function rename(): void {
    const name = typedName.value
    if (name === draft.varName) return
    if (name && !isNameTaken(name)) return saveNow()
    if (name) message.warning(t('duplicateNameError'))
    else message.error(t('variable.varNameEmpty'))
    typedName.value = draft.varName
  }

  async function remove(): Promise<void> {
    await confirm({
      title: t('delete'),
      content: t('configParameter.deleteConfirm'),
      async onOk() {
        save.flush()
        await inTurn(() => store.deleteParameter({ ...draft }))
      },
    })
  }

  return { id: stored.id, draft, typedName, save, saveNow, rename, remove }
}
