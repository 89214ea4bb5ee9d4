import { defineStore } from 'pinia'
import { translateMainProcessName } from '@/app/translate-main-process-name'
import { parseProcessJson } from '@/automation/flow/node-forms'
import { onPageEvent } from '@/foundation/page/event-bus'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import {
  isUnsavedWorkStored,
  takeStoredUnsavedWork,
  type UnsavedWork,
} from '@/foundation/page/stored-unsaved-work'
import { useDefinitionStore } from './definition-store'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'
import { convertToComparableText } from './stored-content'

/**
 * When the session has expired, unsaved changes of the open robot are kept in the session storage. When the
 * same user opens the robot again, this store applies the changes as a new edit.
 */
export const useRobotWorkStore = defineStore('robotWork', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const modules = useModuleStore()
  const saving = useSavingStore()

  const titleOf = (id: string) => translateMainProcessName(process.findItem(id)?.name ?? '')
  /**
   * Returns the id under which the session storage keeps an unsaved part of the open robot, such as a flow.
   */
  const getWorkId = (part: string) => JSON.stringify([process.project.id, part])

  function getWorkToKeep(): UnsavedWork[] {
    const place = process.project.name
    return [
      ...saving.getUnsavedEntries().map(({ id, ...texts }) => ({
        ...texts,
        id: getWorkId(id),
        name: titleOf(id),
        place,
      })),
      ...saving.getLostChangeNames().map((name) => ({ id: '', name })),
    ]
  }

  function restoreWork(id: string): void {
    const stored = doc.loadedNodesOf(id) ?? modules.textOf(id)
    // First check whether the session storage contains unsaved changes of this flow, because the conversion
    // of a long flow to text takes time.
    if (stored === undefined || !isUnsavedWorkStored(getWorkId(id))) return
    const takeKeptText = (addToUndoHistory?: (text: string) => void) =>
      takeStoredUnsavedWork(getWorkId(id), titleOf(id), convertToComparableText(stored), addToUndoHistory)
    if (typeof stored === 'string') return modules.setCodeText(id, takeKeptText() ?? stored)

    const applyText = (text: string) => doc.perform(id, parseProcessJson(text) ?? stored)
    const text = takeKeptText((keptText) => {
      applyText(keptText)
      useDefinitionStore().ensureDefinitions(doc.getProcessNodes(id)).catch(rethrowUnlessReported)
      doc.perform(id, stored)
    })
    if (text !== undefined) applyText(text)
  }

  /**
   * Loads all Python modules that have unsaved changes in the session storage, to restore these changes.
   * Other Python modules are loaded only when the user opens them.
   */
  function loadKeptModules(): void {
    for (const { resourceId, resourceCategory } of process.processList) {
      if (resourceCategory === 'module' && isUnsavedWorkStored(getWorkId(resourceId))) {
        void useLoadingStore().loadEntry(resourceId)
      }
    }
  }

  function listen(): void {
    onPageEvent('project-opened', loadKeptModules)
    onPageEvent('entry-loaded', restoreWork)
  }

  return { getWorkId, getWorkToKeep, listen }
})
