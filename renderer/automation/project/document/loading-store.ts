import { noop, without } from 'es-toolkit'
import { defineStore } from 'pinia'
import { shallowReactive, watch } from 'vue'
import { openModule } from '@/api/console/modules'
import { getProcessJson } from '@/api/console/processes'
import { processTitle } from '@/app/main-process'
import type { SavedNode } from '@/automation/flow/flow-node'
import { isSavedNodeList, parseProcessJson } from '@/automation/flow/node-forms'
import { untilDrawn } from '@/foundation/helpers/until-drawn'
import { t } from '@/foundation/i18n/i18n'
import { reportFailure } from '@/foundation/page/failures'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { useDefinitionStore } from './definition-store'
import { useModuleStore } from './module-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import type { Content } from './stored-content'

/** A shorter process is there as a whole in no time. */
const LONG_PROCESS = 400

/** Fetches the content of processes and modules; that of the active one by itself. */
export const useLoadingStore = defineStore('entryLoading', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const modules = useModuleStore()
  const definitions = useDefinitionStore()

  const arrivals = new Map<string, Promise<void>>()
  const shownIds = new Set<string>()
  /** The first nodes of long processes that still load. They are only shown, and never enter the document. */
  const previews = shallowReactive(new Map<string, readonly SavedNode[]>())

  async function preview(id: string, nodes: readonly SavedNode[], isWanted: () => unknown): Promise<void> {
    if (!isWanted() || id !== process.activeProcessId) return
    await definitions.ensureDefinitions(nodes)
    if (!isWanted()) return
    previews.set(id, nodes)
    await untilDrawn()
  }

  /** Nothing for a process that can't be read. */
  async function fetchNodes(
    id: string,
    isWanted: () => unknown,
    options?: RequestOptions,
  ): Promise<SavedNode[] | undefined> {
    const arrived: unknown[] = []
    async function take(more: unknown[]): Promise<void> {
      const wasShort = arrived.length < LONG_PROCESS
      arrived.push(...more)
      if (!wasShort || arrived.length < LONG_PROCESS) return
      const first = [...arrived]
      if (isSavedNodeList(first)) await preview(id, first, isWanted)
    }
    const text = await getProcessJson({ robotId: process.project.id, processId: id }, take, options)
    if (text !== undefined) return parseProcessJson(text)
    return isSavedNodeList(arrived) ? arrived : undefined
  }

  const fetchCode = async (moduleId: string, options?: RequestOptions) =>
    (await openModule({ robotId: process.project.id, moduleId }, options)) ?? ''

  const isModule = (id: string) => process.findItem(id)?.resourceCategory === 'module'

  async function fetchContent(id: string): Promise<void> {
    const isStillOpen = process.stillOpen()
    const isWanted = () => isStillOpen() && process.findItem(id)
    if (isModule(id)) {
      const text = await fetchCode(id)
      if (isWanted()) modules.addModule(id, text)
    } else {
      const nodes = await fetchNodes(id, isWanted)
      // One that can't be read never enters the document, so nothing can be saved over it.
      if (nodes && isWanted()) doc.addProcess(id, nodes)
    }
  }

  /** What the service holds by now, for a comparison with what is open here. */
  const fetchStored = (id: string, options?: RequestOptions): Promise<Content | undefined> =>
    isModule(id) ? fetchCode(id, options) : fetchNodes(id, () => false, options)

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
    const name = processTitle(item.name)
    const isStillOpen = process.stillOpen()
    let loadError: string | undefined
    if (item.loadError) process.updateItem(id, { isLoading: true, loadError })
    try {
      await contentOf(id)
      const nodes = doc.loadedNodesOf(id)
      if (nodes && isStillOpen()) await definitions.ensureDefinitions(nodes)
      else if (item.resourceCategory === 'process') loadError = t('flowModel.unreadableProcess', { name })
    } catch (error) {
      reportFailure(error)
      loadError = t('flowModel.loadFailed', { name })
    }
    if (!isStillOpen()) return
    process.updateItem(id, { isLoading: false, loadError })
    previews.delete(id)
  }

  const processIds = () =>
    process.processList
      .filter(({ resourceCategory }) => resourceCategory === 'process')
      .map(({ resourceId }) => resourceId)

  /** The active process is fetched alone, before the others: together they would all arrive late. */
  async function loadProject(): Promise<void> {
    const isStillOpen = process.stillOpen()
    const { activeProcessId } = process
    // Its own `loadEntry` tells of a failure.
    await contentOf(activeProcessId).catch(noop)
    if (isStillOpen()) await Promise.all(without(processIds(), activeProcessId).map(loadEntry))
  }

  /** Loads every process, for a change that concerns them all. Rejects if one of them can't be loaded. */
  async function loadAllProcesses(exceptId?: string): Promise<void> {
    const ids = processIds().filter((id) => id !== exceptId)
    await Promise.all(ids.map(contentOf))
  }

  const previewOf = (id: string) => previews.get(id)
  const wasShown = (id: string) => shownIds.has(id)

  function reset(): void {
    arrivals.clear()
    shownIds.clear()
    previews.clear()
  }

  watch(
    () => process.activeProcessId,
    (id) => {
      shownIds.add(id)
      void loadEntry(id)
    },
    { flush: 'sync' },
  )

  return { loadEntry, loadProject, loadAllProcesses, fetchStored, previewOf, wasShown, reset }
})
