import { getProcessModuleList } from '@/api/console/processes'
import { quiet, readIfExists, createTemporaryError } from '@/api/request'
import { translateMainProcessName } from '@/app/translate-main-process-name'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { useProcessStore, type ProcessItem } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import type { Content } from './stored-content'

const TOAST_SECONDS = 10
/** CSS selectors of the parts of the editor in which the user edits the active flow or Python module. */
const EDITOR_SELECTORS = '.atom-form, .code-editor'

/**
 * Replaces the content of a flow or Python module in the editor by a newer version from another computer, and
 * informs the user. Undo restores the previous content.
 */
export function showNewerContent(id: string, newerContent: Content): void {
  const process = useProcessStore()
  if (typeof newerContent === 'string') useModuleStore().setCodeText(id, newerContent)
  else useProjectDocStore().perform(id, newerContent)
  void message.warning(
    t('unsaved.changedElsewhere', { name: translateMainProcessName(process.findItem(id)?.name ?? '') }),
    TOAST_SECONDS,
  )
  // Remove the focus from the text field, so that the user doesn't continue typing without noticing the newer
  // text.
  const { activeElement } = document
  const isUserTyping = id === process.activeProcessId && activeElement?.closest(EDITOR_SELECTORS)
  if (isUserTyping && activeElement instanceof HTMLElement) activeElement.blur()
}

/**
 * Loads the list of the robot's flows and Python modules again, because it may have been changed on another
 * computer. `isStored` returns whether the new list contains an id. `applyChanges` updates the open robot.
 */
export async function readStoredProcessList(): Promise<{
  isStored(id: string): boolean
  applyChanges(): string[]
}> {
  const process = useProcessStore()
  const formerList = process.processList
  const response = await readIfExists(() => getProcessModuleList({ robotId: process.project.id }, quiet))
  const entries = response ?? []
  // Every robot has a main flow. So an empty list means that the server could not read the list.
  if (entries.length === 0) throw createTemporaryError()
  const isStored = (id: string) => entries.some(({ resourceId }) => resourceId === id)

  /**
   * Adds, renames and removes flows and Python modules in the open robot, as on the other computer. Returns
   * the ids of those that were deleted.
   */
  function applyChanges(): string[] {
    const deletedItems = formerList.filter(
      ({ resourceId, isDeletedElsewhere }) =>
        !isDeletedElsewhere && !isStored(resourceId) && process.findItem(resourceId),
    )
    deletedItems.forEach(closeDeletedItem)
    for (const entry of entries) {
      const { resourceId, name, resourceCategory } = entry
      const former = formerList.find((item) => item.resourceId === resourceId)
      // The user has renamed or deleted this flow while the list was being loaded. Ignore the older data in
      // the list.
      if (process.findItem(resourceId)?.name !== former?.name) continue
      if (!former) {
        process.addItem(entry, false)
        if (resourceCategory === 'process') void useLoadingStore().loadEntry(resourceId)
      } else if (former.name !== name) process.updateItem(resourceId, { name })
    }
    return deletedItems.map(({ resourceId }) => resourceId)
  }

  return { isStored, applyChanges }
}

function closeDeletedItem({ resourceId, name }: ProcessItem): void {
  const process = useProcessStore()
  void message.warning(t('flowModel.deletedElsewhere', { name }), TOAST_SECONDS)
  if (process.findItem(resourceId)?.isSaveing) {
    // Keep the deleted flow open, so that the user can still copy its unsaved changes.
    return process.updateItem(resourceId, { isSaveing: false, isDeletedElsewhere: true })
  }
  process.removeItem(resourceId)
  useProjectDocStore().dropProcess(resourceId)
  useModuleStore().dropModule(resourceId)
}
