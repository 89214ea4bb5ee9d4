import { defineStore } from 'pinia'
import { processTitle } from '@/app/main-process'
import { parseProcessJson } from '@/automation/flow/node-forms'
import { onPageEvent } from '@/foundation/page/event-bus'
import { ignoreTold } from '@/foundation/page/failures'
import { hasWork, takeWork, type Work } from '@/foundation/page/kept-work'
import { useDefinitionStore } from './definition-store'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'
import { comparableText } from './stored-content'

/** What is unsaved in the open robot waits in this window, and comes back as an edit of what is stored by then. */
export const useRobotWorkStore = defineStore('robotWork', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const modules = useModuleStore()
  const saving = useSavingStore()

  const titleOf = (id: string) => processTitle(process.findItem(id)?.name ?? '')
  /** What belongs to the open robot. */
  const workId = (part: string) => JSON.stringify([process.project.id, part])

  function toKeep(): Work[] {
    const place = process.project.name
    return [
      ...saving.unsavedEntries().map(({ id, ...texts }) => ({
        ...texts,
        id: workId(id),
        name: titleOf(id),
        place,
      })),
      ...saving.refusedChanges().map((name) => ({ id: '', name })),
    ]
  }

  function putBack(id: string): void {
    const stored = doc.loadedNodesOf(id) ?? modules.textOf(id)
    // A long process is worth making a text of only when there is something to compare it with.
    if (stored === undefined || !hasWork(workId(id))) return
    const take = (putBehind?: (text: string) => void) =>
      takeWork(workId(id), titleOf(id), comparableText(stored), putBehind)
    if (typeof stored === 'string') return modules.setCodeText(id, take() ?? stored)

    const put = (text: string) => doc.perform(id, parseProcessJson(text) ?? stored)
    const text = take((older) => {
      put(older)
      useDefinitionStore().ensureDefinitions(doc.getProcessNodes(id)).catch(ignoreTold)
      doc.perform(id, stored)
    })
    if (text !== undefined) put(text)
  }

  /** Modules load only when they are shown, and what is kept for them must not wait for that. */
  function loadKeptModules(): void {
    for (const { resourceId, resourceCategory } of process.processList) {
      if (resourceCategory === 'module' && hasWork(workId(resourceId))) {
        void useLoadingStore().loadEntry(resourceId)
      }
    }
  }

  function listen(): void {
    onPageEvent('project-opened', loadKeptModules)
    onPageEvent('entry-loaded', putBack)
  }

  return { workId, toKeep, listen }
})
