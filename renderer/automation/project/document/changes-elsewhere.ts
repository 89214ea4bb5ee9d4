import { getProcessModuleList } from '@/api/console/processes'
import { quiet, readIfAny } from '@/api/request'
import { processTitle } from '@/app/main-process'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { announce } from './document-events'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import type { Content } from './stored-content'

const TOAST_SECONDS = 10
/** Where the shown process or module is written. */
const FIELDS = '.atom-form, .code-editor'

/** What stood here is one undo step away. */
export function showNewer(id: string, newer: Content): void {
  const process = useProcessStore()
  if (typeof newer === 'string') useModuleStore().setCodeText(id, newer)
  else useProjectDocStore().perform(id, newer)
  void message.warning(
    t('unsaved.changedElsewhere', { name: processTitle(process.findItem(id)?.name ?? '') }),
    TOAST_SECONDS,
  )
  // More letters would mix with what has come.
  const { activeElement } = document
  const isTypedIn = id === process.activeProcessId && activeElement?.closest(FIELDS)
  if (isTypedIn && activeElement instanceof HTMLElement) activeElement.blur()
}

/** Takes over what was added, renamed or deleted elsewhere. Answers the ids of what has gone from here. */
export async function refreshProcessList(): Promise<string[]> {
  const process = useProcessStore()
  const isStillOpen = process.stillOpen()
  const before = process.processList
  const entries = await readIfAny(() => getProcessModuleList({ robotId: process.project.id }, quiet), 0)
  // There is always a main process.
  if (!isStillOpen() || !entries?.length) return []

  // What is being typed is unsaved, too.
  announce('hand-over-typing')
  const isStored = (id: string) => entries.some(({ resourceId }) => resourceId === id)
  // What has unsaved changes stays until the user gives them up.
  const gone = before.filter(
    ({ resourceId }) => !isStored(resourceId) && process.findItem(resourceId)?.isSaveing === false,
  )
  for (const { resourceId, name } of gone) {
    process.removeItem(resourceId)
    useProjectDocStore().dropProcess(resourceId)
    useModuleStore().dropModule(resourceId)
    void message.warning(t('flowModel.deletedElsewhere', { name }), TOAST_SECONDS)
  }
  for (const entry of entries) {
    const { resourceId, name, resourceCategory } = entry
    const former = before.find((item) => item.resourceId === resourceId)
    // What was renamed or deleted here meanwhile is newer than the list.
    if (process.findItem(resourceId)?.name !== former?.name) continue
    if (!former) {
      process.addItem(entry, false)
      if (resourceCategory === 'process') void useLoadingStore().loadEntry(resourceId)
    } else if (former.name !== name) process.updateItem(resourceId, { name })
  }
  return gone.map(({ resourceId }) => resourceId)
}
