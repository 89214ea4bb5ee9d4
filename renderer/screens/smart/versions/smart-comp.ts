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
import {
  applySmartMeta,
  loadVersionDescription,
  loadAtomMetaAndInterpreter,
  applyNodeValues,
} from './smart-version'

const highestVersion = (list: readonly SmartCompVersion[]) =>
  Math.max(0, ...list.map(({ version }) => version || 0))

interface EditedNode {
  /** The id of the flow that contains the edited action, or to which a new action will be added. */
  processId?: string
  /**
   * The id of the edited action. The id of its smart component (written by a language model) isn't enough,
   * because several actions may use the same component.
   */
  nodeId?: string
  /** The index in the flow at which a new action is inserted. */
  newIndex?: number
}

/**
 * Creates the state of the page on which a language model writes a smart component: all versions of the
 * component, and the one that is open. Version objects are never changed, only replaced by new ones.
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
   * All lists of versions that this page has sent to the server. The server may have stored any of them,
   * because a request may have succeeded even if its response was lost.
   */
  const sentLists: SmartCompVersion[][] = []
  const smartType = ref<SmartType>()
  const editedNumber = ref<number>()
  let ownProcessId = processId
  const editedNodeId = ref(nodeId)
  const versionOf = (number?: number) => versionList.value.find(({ version }) => version === number)
  const editingSmartComp = computed(() => versionOf(editedNumber.value))
  /** The number of the version whose trial run is displayed in the log. */
  const loggedVersionNumber = ref<number>()

  /**
   * Unsaved code that the user has typed, by version number. The code is kept here while the user looks at
   * another version.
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
   * The index of the edited action in the flow, which determines the available variables. For a new action,
   * this is `newIndex`, or the end of the flow if `newIndex` is undefined.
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
   * Searches all flows of the robot for the edited action, and returns the id of the flow that contains it.
   * Needed if the URL of the page names no flow, or a flow that was deleted.
   */
  async function findProcess(key: string): Promise<string> {
    await loading.loadAllProcesses()
    pageAbort.signal.throwIfAborted()
    const isEdited = (node: SavedNode) => (nodeId ? node.id === nodeId : node.key === key)
    const containsEditedNode = ({ resourceId }: ProcessItem) => doc.getProcessNodes(resourceId).some(isEdited)
    return process.processList.find(containsEditedNode)?.resourceId ?? ''
  }

  /**
   * Opens the flow that contains the edited action. After a reload or a step in the browser history, another
   * flow may be open, or none at all.
   */
  async function showProcess(key?: string): Promise<void> {
    if (process.hasFailed) await openProject(process.project)
    await until(() => process.hasFailed || process.processList.length > 0).toBe(true)
    // If the flows couldn't be loaded, stop before `ownProcessId` changes. Otherwise, the next attempt would
    // open the wrong flow.
    if (process.hasFailed) throw new Error('The processes could not be listed')
    if (key && !process.findItem(ownProcessId)) ownProcessId = await findProcess(key)
    process.openProcess(ownProcessId)
    ownProcessId = process.activeProcessId
    if (!flow.loadedNodes) await loading.loadEntry(ownProcessId)
    if (!flow.loadedNodes) throw new Error('The process could not be loaded')
  }

  /**
   * Loads a smart component (written by a language model), and opens one of its versions: the version that
   * the flow uses, otherwise the requested one, otherwise the newest one.
   */
  async function load(smartId: string, requestedNumber?: number): Promise<void> {
    const key = createSmartComponentKey(smartId)
    await showProcess(key)
    const [saved] = await Promise.all([
      // If the action was copied from another robot, its smart component may not exist in this robot. The
      // user can then let the language model write a new one.
      readIfExists(() => smartDetailAll({ robotId: process.project.id, smartId })),
      loadAtomMetaAndInterpreter(),
    ])
    const list = saved?.detail?.versionList ?? []
    editedNodeId.value ??= flow.nodes.find((node) => node.key === key)?.id
    const node = flow.nodes[flow.indexOfNode(editedNodeId.value)]
    // Prefer the version that the flow uses. The requested version comes from the URL, which may be outdated
    // after a reload of the page.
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
   * Returns the version from which the parameters of the given version come. Usually, this is the given
   * version itself. But if the engine couldn't read parameters from its code, they were copied from an
   * earlier version.
   */
  function findParameterSource(version?: SmartCompVersion): SmartCompVersion | undefined {
    if (!version || version.title) return version
    const made = version.detail?.chatHistory?.map((turn) => turn.role === 'assistant' && turn.content.version)
    return findParameterSource(versionOf(made?.findLast((number) => number && number < version.version) || 0))
  }

  /**
   * Replaces the code of a version. The engine reads a description from the new code: the title and the
   * parameters of the smart component. Resolves to this description, or to null if the engine returns none.
   */
  async function setCode(target: SmartCompVersion, smartCode: string, options?: RequestOptions) {
    const [meta, previousMeta] = await Promise.all([
      smartCodeToMeta({ code: smartCode }, options),
      loadVersionDescription(findParameterSource(target)),
      loadAtomMetaAndInterpreter(),
    ])
    changeVersion(target.version, (entry) => ({
      ...applySmartMeta(meta, entry, previousMeta),
      ...pick(entry, ['version', 'smartType', 'createTime', 'detail']),
      smartCode,
    }))
    return meta
  }

  /**
   * Applies the typed code to the open version. The server receives the code later, when the user saves the
   * whole component.
   */
  async function saveCode(): Promise<void> {
    if (!editingSmartComp.value) return
    await setCode(editingSmartComp.value, workingCode.value)
    pageAbort.signal.throwIfAborted()
    runlog.clearLogs()
  }

  /**
   * Lets the engine read the title and the parameters from the code again, because the first attempt has
   * failed. Without them, only a trial run is possible: its log shows the error in the code.
   */
  async function describe(edited: SmartCompVersion, isTrial: boolean): Promise<void> {
    const described = setCode(edited, edited.smartCode, isTrial ? quiet : {})
    if (isTrial) return void (await described.catch(console.warn))
    if (await described) return
    void message.error(t('smartComponent.parseComponentMetaFailed'))
    throw new ReportedError('The code has no description')
  }

  async function save(isTrial = false): Promise<string | undefined> {
    // The form fields report typed text only after a short pause. This event makes them report the text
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
    // Another flow may be open now, because a debug run opens each flow that it reaches. Return to the flow
    // with the edited action, which is updated next.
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
   * Returns all states of the smart component that the server may have stored, each as a text. Unsaved
   * changes are only restored if the server still has one of these states. Otherwise, somebody else has
   * changed the component.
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

  // Save one after another, because two simultaneous requests to save a new component would create two
  // components.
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
    /** This `AbortSignal` is aborted when the user leaves the page. */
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
     * Saves all versions of the smart component (written by a language model), and adds the open version to
     * the flow or updates its action there. Resolves to the id of the action, or to undefined if the user has
     * left the page.
     */
    saveSmartComp: ({ isTrial = false } = {}) => enqueue(() => save(isTrial)),
  }
}

export type SmartComp = ReturnType<typeof createSmartComp>

export const [provideSmartComp, useSmartComp] = createPageContext<SmartComp>('useSmartComp')
