import { getProcessModuleList } from '@/api/console/processes'
import { quiet, readIfExists, createTemporaryError } from '@/api/request'
import { getProcessTitle } from '@/app/process-title'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { useProcessStore, type ProcessItem } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import type { Content } from './stored-content'

const TOAST_SECONDS = 10
/** CSS selectors of the elements in which the user edits the active process or module. */
const EDITOR_SELECTORS = '.atom-form, .code-editor'

/**
 * Replaces the open content of a process or module by a newer version from another computer, and informs the
 * user. Undo restores the previous content.
 */
export function showNewerContent(id: string, newerContent: Content): void {
  const process = useProcessStore()
  if (typeof newerContent === 'string') useModuleStore().setCodeText(id, newerContent)
  else useProjectDocStore().perform(id, newerContent)
  void message.warning(
    t('unsaved.changedElsewhere', { name: getProcessTitle(process.findItem(id)?.name ?? '') }),
    TOAST_SECONDS,
  )
  // Remove the focus from the text field, so that the user doesn't continue typing in the newer text by
  // mistake.
  const { activeElement } = document
  const isUserTyping = id === process.activeProcessId && activeElement?.closest(EDITOR_SELECTORS)
  if (isUserTyping && activeElement instanceof HTMLElement) activeElement.blur()
}

/**
 * Reads the stored list of processes and modules. `isStored` returns whether a process or module still
 * exists. `applyChanges` applies additions, new names and deletions from another computer to the open robot.
 */
export async function readStoredProcessList(): Promise<{
  isStored(id: string): boolean
  applyChanges(): string[]
}> {
  const process = useProcessStore()
  const formerList = process.processList
  const response = await readIfExists(() => getProcessModuleList({ robotId: process.project.id }, quiet))
  const entries = response ?? []
  // Every robot has a main process, so an empty list can't be correct.
  if (entries.length === 0) throw createTemporaryError()
  const isStored = (id: string) => entries.some(({ resourceId }) => resourceId === id)

  /** Updates the list of the open robot. Returns the ids of the deleted processes and modules. */
  function applyChanges(): string[] {
    const deletedItems = formerList.filter(
      ({ resourceId, isDeletedElsewhere }) =>
        !isDeletedElsewhere && !isStored(resourceId) && process.findItem(resourceId),
    )
    deletedItems.forEach(closeDeletedItem)
    for (const entry of entries) {
      const { resourceId, name, resourceCategory } = entry
      const former = formerList.find((item) => item.resourceId === resourceId)
      // If the user has renamed or deleted a process during the request, ignore the older data in the
      // response.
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
    // Keep the deleted process open, so that the user can still copy the unsaved changes.
    return process.updateItem(resourceId, { isSaveing: false, isDeletedElsewhere: true })
  }
  process.removeItem(resourceId)
  useProjectDocStore().dropProcess(resourceId)
  useModuleStore().dropModule(resourceId)
}
