import { debounce, isEqual } from 'es-toolkit'
import { reactive, ref } from 'vue'
import type { ProcessParameter } from '@/api/console/params'
import { useParameterStore } from '@/automation/project/document/parameter-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { createRequestQueue } from '@/foundation/helpers/request-queue'
import { t } from '@/foundation/i18n/i18n'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { isTemporaryFailure } from '@/foundation/transport/temporary-failure'
import { confirm, message } from '@/ui'

const SAVE_PAUSE_MS = 500

export type ParameterRow = ReturnType<typeof createParameterRow>

/**
 * Creates a row in the list of parameters, with the functions to edit and save its parameter. Each row has
 * its own delay before saving. So a change in one row doesn't cancel the save of another row.
 */
export function createParameterRow(stored: ProcessParameter, isNameTaken: (name: string) => boolean) {
  const store = useParameterStore()
  const saving = useSavingStore()
  const draft = reactive({ ...stored })
  /** Text in the name field. It is separate from `draft`, because an incomplete name must not be saved. */
  const typedName = ref(stored.varName)
  let saved = stored
  const sendInOrder = createRequestQueue()

  async function send(): Promise<void> {
    const sent = { ...draft }
    if (isEqual(sent, saved)) return
    try {
      await store.updateParameter(sent, saved)
      saved = sent
    } catch (error) {
      // If the server has rejected the new name, restore the old name, which the flow still uses. If the
      // server hasn't responded, keep the new name and send it again later, because the server may have
      // stored it.
      if (!isTemporaryFailure(error) && draft.varName === sent.varName && sent.varName !== saved.varName) {
        typedName.value = draft.varName = saved.varName
      }
      throw error
    }
  }

  // Ignore a failed request, because the HTTP client has already shown the error.
  const save = debounce(() => void sendInOrder(send).catch(rethrowUnlessReported), SAVE_PAUSE_MS, {
    edges: ['leading', 'trailing'],
  })

  /**
   * Sends all unsaved changes of the parameter to the server immediately. `delayNextSave` delays the next
   * save of the robot until this request has finished.
   */
  function saveNow(): void {
    save.cancel()
    // If the user saves with a shortcut, the name field keeps the keyboard focus, and `rename` isn't called.
    // So read the typed name here.
    if (typedName.value && !isNameTaken(typedName.value)) draft.varName = typedName.value
    if (!isEqual({ ...draft }, saved)) {
      saving.delayNextSave(sendInOrder(send), draft.varName).catch(rethrowUnlessReported)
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
        await sendInOrder(() => store.deleteParameter({ ...draft }))
      },
    })
  }

  return { id: stored.id, draft, typedName, save, saveNow, rename, remove }
}
