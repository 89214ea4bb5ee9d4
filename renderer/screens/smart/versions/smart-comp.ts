import {
  smartDetailAll,
  smartSave,
  type SmartChatTurn,
  type SmartCompVersion,
  type SmartType,
} from '@/api/console/smart'
import { smartCodeToMeta } from '@/api/engine/smart'
import { quiet, readIfExists } from '@/api/request'
import { createSmartComponentKey, smartIdOfKey } from '@/automation/flow/atom-keys'
import { getAllParameters, type SavedNode } from '@/automation/flow/flow-node'
import { useDefinitionStore } from '@/automation/project/document/definition-store'
import { emitPageEvent } from '@/automation/project/document/document-events'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useLoadingStore } from '@/automation/project/document/loading-store'
import { openProject } from '@/automation/project/document/open-project'
import { useProcessStore, type ProcessItem } from '@/automation/project/document/process-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { useRunlogStore } from '@/automation/run/runlog-store'
import { createRequestQueue } from '@/foundation/helpers/request-queue'
import { t } from '@/foundation/i18n/i18n'
import { ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { until } from '@vueuse/core'
import { isEqual, pick } from 'es-toolkit'
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { createPageContext } from '../create-page-context'
import { insertOrUpdateNode } from './insert-or-update-node'
import { applySmartMeta, loadPreviousDescription, loadParameterData, applyNodeValues } from './smart-version'

const highestVersion = (list: readonly SmartCompVersion[]) =>
  Math.max(0, ...list.map(({ version }) => version || 0))

interface EditedNode {
  /** The id of the process that contains the node, or that will contain the new node. */
  processId?: string
  /**
   * The id of the node whose component is edited. The id of the component isn't enough, because the flow may
   * contain several nodes of the same component.
   */
  nodeId?: string
  /** The position in the flow at which a new component is inserted. */
  newIndex?: number
}

/**
 * Creates the state of the smart component page: the versions of the component, and the one that is edited. A
 * version object never changes. Each change replaces the object by a new one.
 */
export function createSmartComp({ processId = '', nodeId, newIndex }: EditedNode = {}) {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const loading = useLoadingStore()
  const flow = useFlowStore()
  const runlog = useRunlogStore()
  const pageAbort = new AbortController()
  onScopeDispose(() => pageAbort.abort())

  const versionList = shallowRef<SmartCompVersion[]>([])
  let storedList = versionList.value
  /**
   * All lists of versions that this page has sent to the service. A save may have succeeded even if its
   * response was lost, so the service may contain any of them.
   */
  const sentLists: SmartCompVersion[][] = []
  const smartType = ref<SmartType>()
  const editedNumber = ref<number>()
  let ownProcessId = processId
  const editedNodeId = ref(nodeId)
  const versionOf = (number?: number) => versionList.value.find(({ version }) => version === number)
  const editingSmartComp = computed(() => versionOf(editedNumber.value))
  /** The number of the version to which the displayed log belongs. */
  const loggedVersionNumber = ref<number>()

  /**
   * Code that the user has typed and not saved, by version number. The code stays here while the user looks
   * at another version.
   */
  const typedCodes = shallowRef<Record<number, string>>({})
  const savedCode = computed(() => editingSmartComp.value?.smartCode ?? '')
  const workingCode = computed({
    get: () => typedCodes.value[editedNumber.value ?? 0] ?? savedCode.value,
    set: (code) => (typedCodes.value = { ...typedCodes.value, [editedNumber.value ?? 0]: code }),
  })
  const isCodeDirty = computed(() => workingCode.value !== savedCode.value)
  const resetCode = () => void (workingCode.value = savedCode.value)
  const hasTypedCode = () =>
    versionList.value.some(
      ({ version, smartCode = '' }) => (typedCodes.value[version] ?? smartCode) !== smartCode,
    )

  /**
   * The position of the component's node in the flow. For a new component, the position at which its node
   * will be inserted.
   */
  const position = computed(() => {
    const index = flow.indexOfNode(editedNodeId.value)
    return index >= 0 ? index : (newIndex ?? flow.nodes.length)
  })

  function changeVersion(
    number: number | undefined,
    change: (version: SmartCompVersion) => SmartCompVersion,
  ): void {
    versionList.value = versionList.value.map((entry) => (entry.version === number ? change(entry) : entry))
  }

  function switchToVersion(number: number): void {
    if (versionOf(number)) editedNumber.value = number
  }

  function addNewVersion(added: SmartCompVersion): void {
    versionList.value = [...versionList.value, added]
    switchToVersion(added.version)
    runlog.clearLogs()
  }

  const updateCurrentVersionChatHistory = (chatHistory: SmartChatTurn[]) =>
    changeVersion(editedNumber.value, (entry) => ({ ...entry, detail: { ...entry.detail, chatHistory } }))

  /**
   * Searches all processes for the edited node, and returns the id of the process that contains the node.
   * Needed if the URL of the page contains no process, or a process that was deleted.
   */
  async function findProcess(key: string): Promise<string> {
    await loading.loadAllProcesses()
    pageAbort.signal.throwIfAborted()
    const isEdited = (node: SavedNode) => (nodeId ? node.id === nodeId : node.key === key)
    const containsEditedNode = ({ resourceId }: ProcessItem) => doc.getProcessNodes(resourceId).some(isEdited)
    return process.processList.find(containsEditedNode)?.resourceId ?? ''
  }

  /**
   * Opens the process that contains the edited node. After a reload or a step in the browser history, the
   * robot may show another process, or none at all.
   */
  async function showProcess(key?: string): Promise<void> {
    if (process.hasFailed) await openProject(process.project)
    await until(() => process.hasFailed || process.processList.length > 0).toBe(true)
    // Stop before `ownProcessId` changes, so that the next try opens the right process.
    if (process.hasFailed) throw new Error('The processes could not be listed')
    if (key && !process.findItem(ownProcessId)) ownProcessId = await findProcess(key)
    process.openProcess(ownProcessId)
    ownProcessId = process.activeProcessId
    if (!flow.loadedNodes) await loading.loadEntry(ownProcessId)
    if (!flow.loadedNodes) throw new Error('The process could not be loaded')
  }

  /**
   * Loads a saved smart component and opens one of its versions: the version that the node uses, or else the
   * requested one, or else the newest one.
   */
  async function load(smartId: string, requestedNumber?: number): Promise<void> {
    const key = createSmartComponentKey(smartId)
    await showProcess(key)
    const [saved] = await Promise.all([
      // If the node was copied from another robot, its component may not exist here. The user can then create
      // a new component for the node.
      readIfExists(() => smartDetailAll({ robotId: process.project.id, smartId })),
      loadParameterData(),
    ])
    const list = saved?.detail?.versionList ?? []
    editedNodeId.value ??= flow.nodes.find((node) => node.key === key)?.id
    const node = flow.nodes[flow.indexOfNode(editedNodeId.value)]
    // The version of the node has priority. After a reload, the URL still contains the version that was
    // opened first.
    const number = Number(node?.version) || requestedNumber || highestVersion(list)
    const target = list.find(({ version }) => version === number)
    if (!target) return
    versionList.value = list.map((entry) => ({
      ...(node && entry === target ? applyNodeValues(entry, node) : entry),
      key,
    }))
    storedList = versionList.value
    smartType.value = target.smartType
    switchToVersion(target.version)
  }

  /**
   * Returns the version whose parameters the given version uses. Usually, this is the given version itself.
   * If the engine couldn't read the parameters from the code of the given version, they were copied from an
   * earlier version in the same chat.
   */
  function findParameterSource(version?: SmartCompVersion): SmartCompVersion | undefined {
    if (!version || version.title) return version
    const made = version.detail?.chatHistory?.map((turn) => turn.role === 'assistant' && turn.content.version)
    return findParameterSource(versionOf(made?.findLast((number) => number && number < version.version) || 0))
  }

  /**
   * Replaces the code of a version, and updates the parameters that the engine reads from the code. Resolves
   * to the description of the component by the engine, or to null if the engine returns none.
   */
  async function setCode(target: SmartCompVersion, smartCode: string, options?: RequestOptions) {
    const [meta, previousMeta] = await Promise.all([
      smartCodeToMeta({ code: smartCode }, options),
      loadPreviousDescription(findParameterSource(target)),
      loadParameterData(),
    ])
    changeVersion(target.version, (entry) => ({
      ...applySmartMeta(meta, entry, previousMeta),
      ...pick(entry, ['version', 'smartType', 'createTime', 'detail']),
      smartCode,
    }))
    return meta
  }

  /**
   * Copies the typed code to the edited version. The version is sent to the service later, when the user
   * saves the component.
   */
  async function saveCode(): Promise<void> {
    if (!editingSmartComp.value) return
    await setCode(editingSmartComp.value, workingCode.value)
    pageAbort.signal.throwIfAborted()
    runlog.clearLogs()
  }

  /**
   * Asks the engine again for the description of a version, because the first request has failed. Without a
   * description, the component can't be saved. A trial run is possible nevertheless, because the run shows
   * the error in the code.
   */
  async function describe(edited: SmartCompVersion, isTrial: boolean): Promise<void> {
    const described = setCode(edited, edited.smartCode, isTrial ? quiet : {})
    if (isTrial) return void (await described.catch(console.warn))
    if (await described) return
    void message.error(t('smartComponent.parseComponentMetaFailed'))
    throw new ReportedError('The code has no description')
  }

  async function save(isTrial = false): Promise<string | undefined> {
    // Fields of the form report typed text only after a short pause. After this event, they report the text
    // immediately.
    emitPageEvent('store-typed-text')
    const edited = editingSmartComp.value
    if (!edited) return undefined
    const robotId = process.project.id
    const isStillOpen = process.createOpenCheck()
    if (!edited.title) await describe(edited, isTrial)
    const send = (smartId: string) =>
      smartSave({ robotId, smartId, smartType: edited.smartType, detail: { versionList: versionList.value } })

    const key = edited.key ?? createSmartComponentKey(await send(''))
    let sent: SmartCompVersion[]
    do {
      sent = versionList.value = versionList.value.map((entry) => ({ ...entry, key }))
      sentLists.push(sent)
      await send(smartIdOfKey(key))
      storedList = sent
      // The user may have typed something during the request. In this case, the loop saves again.
      emitPageEvent('store-typed-text')
    } while (!pageAbort.signal.aborted && !isEqual(versionList.value, sent))
    if (isStillOpen()) useDefinitionStore().replaceDefinitions(sent.map((entry) => ({ ...entry, key })))
    const placed = sent.find(({ version }) => version === edited.version)
    if (pageAbort.signal.aborted || !placed) return undefined
    // A debug run may have opened another process in the meantime. Go back to the process that contains the
    // node.
    process.openProcess(ownProcessId)
    return (editedNodeId.value = insertOrUpdateNode(key, placed, { nodeId: editedNodeId.value, newIndex }))
  }

  const draft = () => ({
    versions: versionList.value,
    edited: editedNumber.value,
    codes: typedCodes.value,
    type: smartType.value,
  })

  function restoreDraft({ versions, edited, codes, type }: ReturnType<typeof draft>): void {
    versionList.value = versions
    editedNumber.value = edited
    typedCodes.value = codes
    smartType.value = type
  }

  /**
   * Returns all states of the component that the service may contain, each as a text. Unsaved work is kept
   * together with these texts. If the service contains another state later, somebody has changed the
   * component, and the unsaved work isn't restored.
   */
  function getStoredStates(): [string, ...string[]] {
    const node = flow.nodes[flow.indexOfNode(editedNodeId.value)]
    const values = node && [node.alias, getAllParameters(node).map(({ key, value }) => [key, value])]
    const textOf = (list: readonly SmartCompVersion[]) =>
      JSON.stringify([
        values,
        list.map(({ version, smartCode, detail }) => [version, smartCode, detail?.chatHistory?.length]),
      ])
    return [textOf(storedList), ...sentLists.map(textOf)]
  }

  // Save one after another, because two simultaneous saves of a new component would create two components.
  const enqueue = createRequestQueue()

  return {
    versionList,
    smartType,
    editingSmartComp,
    workingCode,
    isCodeDirty,
    hasUnsaved: () => hasTypedCode() || !isEqual(versionList.value, storedList),
    position,
    editedNodeId,
    loggedVersionNumber,
    draft,
    restoreDraft,
    getStoredStates,
    /** An `AbortSignal` that is triggered when the user leaves the page. */
    signal: pageAbort.signal,
    versionOf,
    getNextVersionNumber: () => highestVersion(versionList.value) + 1,
    changeVersion,
    switchToVersion,
    addNewVersion,
    updateCurrentVersionChatHistory,
    showProcess,
    load,
    resetCode,
    saveCode,
    findParameterSource,
    /**
     * Saves all versions, and inserts the edited version into the flow or updates its node. Resolves to the
     * id of the node, or to undefined if the user has left the page.
     */
    saveSmartComp: ({ isTrial = false } = {}) => enqueue(() => save(isTrial)),
  }
}

export type SmartComp = ReturnType<typeof createSmartComp>

export const [provideSmartComp, useSmartComp] = createPageContext<SmartComp>('useSmartComp')
