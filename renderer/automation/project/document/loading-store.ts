import { noop, without } from 'es-toolkit'
import { defineStore } from 'pinia'
import { watch } from 'vue'
import { openModule } from '@/api/console/modules'
import { getProcessJson } from '@/api/console/processes'
import { parseProcessJson } from '@/automation/flow/node-forms'
import { t } from '@/foundation/i18n/i18n'
import { useDefinitionStore } from './definition-store'
import { useModuleStore } from './module-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'

/** Fetches the content of processes and modules; that of the active one by itself. */
export const useLoadingStore = defineStore('entryLoading', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const modules = useModuleStore()
  const definitions = useDefinitionStore()

  const arrivals = new Map<string, Promise<void>>()
  const shownIds = new Set<string>()

  async function fetchContent(id: string): Promise<void> {
    const isStillOpen = process.stillOpen()
    const isWanted = () => isStillOpen() && process.findItem(id)
    const robotId = process.project.id
    if (process.findItem(id)?.resourceCategory === 'module') {
      const text = await openModule({ robotId, moduleId: id })
      if (isWanted()) modules.addModule(id, text ?? '')
    } else {
      // One that can't be read never enters the document, so nothing can be saved over it.
      const nodes = parseProcessJson(await getProcessJson({ robotId, processId: id }))
      if (nodes && isWanted()) doc.addProcess(id, nodes)
    }
  }

  /** Asks once, and again only after a failure. */
  function contentOf(id: string): Promise<void> {
    const arrival: Promise<void> =
      arrivals.get(id) ??
      fetchContent(id).catch((error: unknown) => {
        if (arrivals.get(id) === arrival) arrivals.delete(id)
        throw error
      })
    arrivals.set(id, arrival)
    return arrival
  }

  /** Makes it ready to be shown. Never rejects: a failure is the item's `loadError`. */
  async function loadEntry(id: string): Promise<void> {
    const item = process.findItem(id)
    if (!item) return
    const { name, resourceCategory } = item
    const isStillOpen = process.stillOpen()
    let loadError: string | undefined
    if (item.loadError) process.updateItem(id, { isLoading: true, loadError })
    try {
      await contentOf(id)
      const nodes = doc.loadedNodesOf(id)
      if (nodes && isStillOpen()) await definitions.ensureDefinitions(nodes)
      else if (resourceCategory === 'process') loadError = t('flowModel.unreadableProcess', { name })
    } catch {
      loadError = t('flowModel.loadFailed', { name })
    }
    if (!isStillOpen()) return
    process.updateItem(id, { isLoading: false, loadError })
  }

  const processIds = () =>
    process.processList
      .filter(({ resourceCategory }) => resourceCategory === 'process')
      .map(({ resourceId }) => resourceId)

  /** The active process has the line to itself first. */
  async function loadProject(): Promise<void> {
    const isStillOpen = process.stillOpen()
    const { activeProcessId } = process
    await contentOf(activeProcessId).catch(noop)
    if (isStillOpen()) await Promise.all(without(processIds(), activeProcessId).map(loadEntry))
  }

  /** For what has to reach every process. Rejects when one can't be fetched. */
  async function loadAllProcesses(): Promise<void> {
    await Promise.all(processIds().map(contentOf))
  }

  const wasShown = (id: string) => shownIds.has(id)

  function reset(): void {
    arrivals.clear()
    shownIds.clear()
  }

  watch(
    () => process.activeProcessId,
    (id) => {
      shownIds.add(id)
      void loadEntry(id)
    },
    { flush: 'sync' },
  )

  return { loadEntry, loadProject, loadAllProcesses, wasShown, reset }
})
