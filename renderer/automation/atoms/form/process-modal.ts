/*
 * Asks for the name of a sub-flow or Python module in a dialog, then adds or renames it. Whether
 * `processItem` is given decides the texts, the prefilled name and which store action runs. The
 * dialog gets `save` as a callback, and `save` itself tells the user about success or failure.
 */
import { t } from '@/foundation/i18n/i18n'
import { ReportedError } from '@/foundation/page/failures'
import { message, namePrompt } from '@/ui'
import {
  addProcessOrModule,
  genProcessOrModuleName,
  renameProcessOrModule,
} from '../../project/document/process-actions'
import { useProcessStore, type ProcessItem } from '../../project/document/process-store'

interface Wanted {
  type: ProcessItem['resourceCategory']
  processItem?: ProcessItem
}

function open({ type, processItem }: Wanted): Promise<string | undefined> {
  const category = t(type === 'process' ? 'processModal.subProcess' : 'processModal.pythonModule')
  const title = t('processModal.title', { action: t(processItem ? 'edit' : 'new'), category })
  const label = t('processModal.nameTitle', { category })
  const action = t(processItem ? 'common.update' : 'create')

  async function save(name: string): Promise<void> {
    try {
      await (processItem ? renameProcessOrModule(processItem, name) : addProcessOrModule(type, name))
    } catch (cause) {
      const failure = t('processModal.actionFail', { action })
      void message.error(failure)
      // The promise has to reject even though the message is already on screen, or the caller of
      // `save` would take the failure for a success.
      throw new ReportedError(failure, { cause })
    }
    void message.success(t('processModal.actionSuccess', { action }))
  }

  // A new item has no id yet, so its record is built from type and project: `process of 7` for a
  // project with the id 7.
  return namePrompt.open({
    title,
    record: processItem?.resourceId ?? { new: `${type} of ${useProcessStore().project.id}` },
    label,
    emptyText: t('processModal.enterName', { name: label }),
    name: processItem?.name ?? (() => genProcessOrModuleName(type)),
    hint: type === 'process' ? t('atomForm.tipOf', { title, tip: t('processModal.tip') }) : undefined,
    width: 500,
    save,
  })
}

/**
 * Opens a dialog in which the user renames the flow or Python module `processItem`. Without `processItem`,
 * the user creates a new sub-flow or Python module.
 */
export const processModal = { open }
