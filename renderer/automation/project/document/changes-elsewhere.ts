import { getProcessModuleList } from '@/api/console/processes'
import { quiet, readIfAny, unanswered } from '@/api/request'
import { processTitle } from '@/app/main-process'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { useProcessStore, type ProcessItem } from './process-store'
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

/** Reads which processes and modules there are. Answers how to take over what was added, renamed or deleted. */
export async function readProcessList(): Promise<{ isStored(id: string): boolean; show(): string[] }> {
  const process = useProcessStore()
  const before = process.processList
  const answer = await readIfAny(() => getProcessModuleList({ robotId: process.project.id }, quiet))
  const entries = answer ?? []
  // There is always a main process.
  if (entries.length === 0) throw unanswered()
  const isStored = (id: string) => entries.some(({ resourceId }) => resourceId === id)

  /** Answers the ids of what no longer exists. */
  function show(): string[] {
    const gone = before.filter(
      ({ resourceId, isGone }) => !isGone && !isStored(resourceId) && process.findItem(resourceId),
    )
    gone.forEach(showDeletion)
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

  return { isStored, show }
}

function showDeletion({ resourceId, name }: ProcessItem): void {
  const process = useProcessStore()
  void message.warning(t('flowModel.deletedElsewhere', { name }), TOAST_SECONDS)
  if (process.findItem(resourceId)?.isSaveing) {
    // What was unsaved in it stays in sight, to be copied from there.
    return process.updateItem(resourceId, { isSaveing: false, isGone: true })
  }
  process.removeItem(resourceId)
  useProjectDocStore().dropProcess(resourceId)
  useModuleStore().dropModule(resourceId)
}
