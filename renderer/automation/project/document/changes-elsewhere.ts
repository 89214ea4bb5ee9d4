import { getProcessModuleList } from '@/api/console/processes'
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

/** Shows what was stored elsewhere in place of what stands here, which is one undo step away. Answers what it tells. */
export function showNewer(id: string, newer: Content): string {
  if (typeof newer === 'string') useModuleStore().setCodeText(id, newer)
  else useProjectDocStore().perform(id, newer)
  const name = processTitle(useProcessStore().findItem(id)?.name ?? '')
  const notice = t('unsaved.changedElsewhere', { name })
  void message.warning(notice, TOAST_SECONDS)
  announce('changed-elsewhere', id)
  return notice
}

/** Takes over what was added, renamed or deleted elsewhere. Answers whether anything has gone from here. */
export async function refreshProcessList(): Promise<boolean> {
  const process = useProcessStore()
  const isStillOpen = process.stillOpen()
  const before = process.processList
  const entries = await getProcessModuleList({ robotId: process.project.id })
  // There is always a main process.
  if (!isStillOpen() || entries.length === 0) return false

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
  return gone.length > 0
}
