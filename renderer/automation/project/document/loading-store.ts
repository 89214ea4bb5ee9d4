import { noop, without } from 'es-toolkit'
import { defineStore } from 'pinia'
import { shallowReactive, watch } from 'vue'
import { openModule } from '@/api/console/modules'
import { getProcessJson } from '@/api/console/processes'
import { translateMainProcessName } from '@/app/translate-main-process-name'
import type { SavedNode } from '@/automation/flow/flow-node'
import { isSavedNodeList, parseProcessJson } from '@/automation/flow/node-forms'
import { waitUntilPageIsDrawn } from '@/foundation/helpers/wait-until-page-is-drawn'
import { t } from '@/foundation/i18n/i18n'
import { reportFailure } from '@/foundation/page/failures'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { useDefinitionStore } from './definition-store'
import { useModuleStore } from './module-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import type { Content } from './stored-content'

/**
 * If a flow has at least this number of actions, the first of them are displayed while the others are still
 * loading. Shorter flows load so fast that this isn't necessary.
 */
const MIN_NODES_FOR_PREVIEW = 400

/**
 * Loads the actions of flows and the code of Python modules. When the user opens a flow or Python module in
 * the editor, it is loaded automatically.
 */
export const useLoadingStore = defineStore('entryLoading', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const modules = useModuleStore()
  const definitions = useDefinitionStore()

  const contentRequests = new Map<string, Promise<void>>()
  const shownIds = new Set<string>()
  /**
   * The first actions of long flows that are still loading, by the id of the flow. The editor displays these
   * actions, but they can't be edited or saved yet.
   */
  const previews = shallowReactive(new Map<string, readonly SavedNode[]>())

  async function preview(id: string, nodes: readonly SavedNode[], isNeeded: () => unknown): Promise<void> {
    if (!isNeeded() || id !== process.activeProcessId) return
    await definitions.ensureDefinitions(nodes)
    if (!isNeeded()) return
    previews.set(id, nodes)
    await waitUntilPageIsDrawn()
  }

  /** Loads the actions of a flow. Resolves to undefined if the stored flow is damaged. */
  async function fetchNodes(
    id: string,
    isNeeded: () => unknown,
    options?: RequestOptions,
  ): Promise<SavedNode[] | undefined> {
    const receivedNodes: unknown[] = []
    async function handleNodes(newNodes: unknown[]): Promise<void> {
      const wasShort = receivedNodes.length < MIN_NODES_FOR_PREVIEW
      receivedNodes.push(...newNodes)
      if (!wasShort || receivedNodes.length < MIN_NODES_FOR_PREVIEW) return
      const firstNodes = [...receivedNodes]
      if (isSavedNodeList(firstNodes)) await preview(id, firstNodes, isNeeded)
    }
    const text = await getProcessJson({ robotId: process.project.id, processId: id }, handleNodes, options)
    if (text !== undefined) return parseProcessJson(text)
    return isSavedNodeList(receivedNodes) ? receivedNodes : undefined
  }

  const fetchCode = async (moduleId: string, options?: RequestOptions) =>
    (await openModule({ robotId: process.project.id, moduleId }, options)) ?? ''

  const isModule = (id: string) => process.findItem(id)?.resourceCategory === 'module'

  async function fetchContent(id: string): Promise<void> {
    const isStillOpen = process.createOpenCheck()
    const isNeeded = () => isStillOpen() && process.findItem(id)
    if (isModule(id)) {
      const text = await fetchCode(id)
      if (isNeeded()) modules.addModule(id, text)
    } else {
      const nodes = await fetchNodes(id, isNeeded)
      // `nodes` is undefined if the stored flow is damaged. Don't add such a flow to the open robot, because
      // the next save would overwrite it.
      if (nodes && isNeeded()) doc.addProcess(id, nodes)
    }
  }

  /** Reads the stored version of a flow or Python module, to compare it with the version in the editor. */
  const readStoredContent = (id: string, options?: RequestOptions): Promise<Content | undefined> =>
    isModule(id) ? fetchCode(id, options) : fetchNodes(id, () => false, options)

  /** Loads a flow or Python module, unless it was already loaded or is being loaded. */
  function loadContent(id: string): Promise<void> {
    const request: Promise<void> =
      contentRequests.get(id) ??
      fetchContent(id).catch((error: unknown) => {
        if (contentRequests.get(id) === request) contentRequests.delete(id)
        throw error
      })
    contentRequests.set(id, request)
    return request
  }

  /**
   * Loads everything that the editor needs to display a flow or Python module. Never rejects: if something
   * can't be loaded, the editor displays the error message in `loadError`.
   */
  async function loadEntry(id: string): Promise<void> {
    const item = process.findItem(id)
    if (!item) return
    const name = translateMainProcessName(item.name)
    const isStillOpen = process.createOpenCheck()
    let loadError: string | undefined
    if (item.loadError) process.updateItem(id, { isLoading: true, loadError })
    try {
      await loadContent(id)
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

  /**
   * Loads all flows of the robot. The flow that the user sees comes first, so that the user doesn't have to
   * wait for the others.
   */
  async function loadProject(): Promise<void> {
    const isStillOpen = process.createOpenCheck()
    const { activeProcessId } = process
    // Ignore an error here: `loadEntry` also loads the active flow, and reports the error.
    await loadContent(activeProcessId).catch(noop)
    if (isStillOpen()) await Promise.all(without(processIds(), activeProcessId).map(loadEntry))
  }

  /**
   * Loads all flows except `exceptId`, before a change that affects the whole robot. Rejects if a flow can't
   * be loaded.
   */
  async function loadAllProcesses(exceptId?: string): Promise<void> {
    const ids = processIds().filter((id) => id !== exceptId)
    await Promise.all(ids.map(loadContent))
  }

  const getPreview = (id: string) => previews.get(id)
  const wasShown = (id: string) => shownIds.has(id)

  function reset(): void {
    contentRequests.clear()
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

  return { loadEntry, loadProject, loadAllProcesses, readStoredContent, getPreview, wasShown, reset }
})
