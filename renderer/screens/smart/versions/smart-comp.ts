import {
  smartDetailAll,
  smartSave,
  type SmartChatTurn,
  type SmartCompVersion,
  type SmartType,
} from '@/api/console/smart'
import { smartCodeToMeta } from '@/api/engine/smart'
import { quiet, readIfAny } from '@/api/request'
import { smartAtomKey, smartIdOfKey } from '@/automation/flow/atom-keys'
import { allParameters, type SavedNode } from '@/automation/flow/flow-node'
import { useDefinitionStore } from '@/automation/project/document/definition-store'
import { announce } from '@/automation/project/document/document-events'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useLoadingStore } from '@/automation/project/document/loading-store'
import { openProject } from '@/automation/project/document/open-project'
import { useProcessStore, type ProcessItem } from '@/automation/project/document/process-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { useRunlogStore } from '@/automation/run/runlog-store'
import { createTurns } from '@/foundation/helpers/turns'
import { t } from '@/foundation/i18n/i18n'
import { ToldError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { until } from '@vueuse/core'
import { isEqual, pick } from 'es-toolkit'
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { pageContext } from '../page-context'
import { placeInFlow } from './place-in-flow'
import { applySmartMeta, describeFormer, prepareParameters, withValuesOfNode } from './smart-version'

const highestVersion = (list: readonly SmartCompVersion[]) =>
  Math.max(0, ...list.map(({ version }) => version || 0))

interface Entry {
  /** Where the node stands, or will stand. */
  processId?: string
  /** The node whose component is edited: the flow may hold several of one component. */
  nodeId?: string
  /** Where the node of a new component goes. */
  newIndex?: number
}

/** The versions of the component that the page shows. They are replaced, never changed. */
export function createSmartComp({ processId = '', nodeId, newIndex }: Entry = {}) {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const loading = useLoadingStore()
  const flow = useFlowStore()
  const runlog = useRunlogStore()
  const visit = new AbortController()
  onScopeDispose(() => visit.abort())

  const versionList = shallowRef<SmartCompVersion[]>([])
  let storedList = versionList.value
  /** A save can arrive though its answer is lost. */
  const sentLists: SmartCompVersion[][] = []
  const smartType = ref<SmartType>()
  const editedNumber = ref<number>()
  let ownProcessId = processId
  const editedNodeId = ref(nodeId)
  const versionOf = (wanted?: number) => versionList.value.find(({ version }) => version === wanted)
  const editingSmartComp = computed(() => versionOf(editedNumber.value))
  /** The version whose trial run the log tells of. */
  const loggedNumber = ref<number>()

  /** By version: what was typed into the code and isn't saved waits there while another version shows. */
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

  /** Where its node stands in the flow, or will stand. */
  const position = computed(() => {
    const index = flow.indexOfNode(editedNodeId.value)
    return index >= 0 ? index : (newIndex ?? flow.nodes.length)
  })

  function changeVersion(
    wanted: number | undefined,
    change: (version: SmartCompVersion) => SmartCompVersion,
  ): void {
    versionList.value = versionList.value.map((entry) => (entry.version === wanted ? change(entry) : entry))
  }

  function switchToVersion(wanted: number): void {
    if (versionOf(wanted)) editedNumber.value = wanted
  }

  function addNewVersion(added: SmartCompVersion): void {
    versionList.value = [...versionList.value, added]
    switchToVersion(added.version)
    runlog.clearLogs()
  }

  const updateCurrentVersionChatHistory = (chatHistory: SmartChatTurn[]) =>
    changeVersion(editedNumber.value, (entry) => ({ ...entry, detail: { ...entry.detail, chatHistory } }))

  /** For an address that names no process, or one that has gone. */
  async function findProcess(key: string): Promise<string> {
    await loading.loadAllProcesses()
    visit.signal.throwIfAborted()
    const isEdited = (node: SavedNode) => (nodeId ? node.id === nodeId : node.key === key)
    const holdsIt = ({ resourceId }: ProcessItem) => doc.getProcessNodes(resourceId).some(isEdited)
    return process.processList.find(holdsIt)?.resourceId ?? ''
  }

  /** A reload and the page's history lead here while the robot shows another process, or none yet. */
  async function showProcess(key?: string): Promise<void> {
    if (process.hasFailed) await openProject(process.project)
    await until(() => process.hasFailed || process.processList.length > 0).toBe(true)
    // The retry is to lead to the same process.
    if (process.hasFailed) throw new Error('The processes could not be listed')
    if (key && !process.findItem(ownProcessId)) ownProcessId = await findProcess(key)
    process.openProcess(ownProcessId)
    ownProcessId = process.activeProcessId
    if (!flow.loadedNodes) await loading.loadEntry(ownProcessId)
    if (!flow.loadedNodes) throw new Error('The process could not be loaded')
  }

  /** Opens a saved component, at its highest version unless one is named. */
  async function load(smartId: string, wanted?: number): Promise<void> {
    const key = smartAtomKey(smartId)
    await showProcess(key)
    const [saved] = await Promise.all([
      // That of a row from another robot may be gone, and makes room for a new one.
      readIfAny(() => smartDetailAll({ robotId: process.project.id, smartId })),
      prepareParameters(),
    ])
    const list = saved?.detail?.versionList ?? []
    editedNodeId.value ??= flow.nodes.find((node) => node.key === key)?.id
    const node = flow.nodes[flow.indexOfNode(editedNodeId.value)]
    // After a reload, the page's address still names the version that was opened first.
    const number = Number(node?.version) || wanted || highestVersion(list)
    const target = list.find(({ version }) => version === number)
    if (!target) return
    versionList.value = list.map((entry) => ({
      ...(node && entry === target ? withValuesOfNode(entry, node) : entry),
      key,
    }))
    storedList = versionList.value
    smartType.value = target.smartType
    switchToVersion(target.version)
  }

  /** Where its code has no description, its parameters are those of the version that was asked about. */
  function describedFrom(version?: SmartCompVersion): SmartCompVersion | undefined {
    if (!version || version.title) return version
    const made = version.detail?.chatHistory?.map((turn) => turn.role === 'assistant' && turn.content.version)
    return describedFrom(versionOf(made?.findLast((number) => number && number < version.version) || 0))
  }

  /** Gives a version this code, with what the engine reads from it. Answers that, if anything. */
  async function setCode(former: SmartCompVersion, smartCode: string, options?: RequestOptions) {
    const [meta, formerMeta] = await Promise.all([
      smartCodeToMeta({ code: smartCode }, options),
      describeFormer(describedFrom(former)),
      prepareParameters(),
    ])
    changeVersion(former.version, (entry) => ({
      ...applySmartMeta(meta, entry, formerMeta),
      ...pick(entry, ['version', 'smartType', 'createTime', 'detail']),
      smartCode,
    }))
    return meta
  }

  /** Makes the working code that of the edited version. The service hears of it with the next save. */
  async function saveCode(): Promise<void> {
    if (!editingSmartComp.value) return
    await setCode(editingSmartComp.value, workingCode.value)
    visit.signal.throwIfAborted()
    runlog.clearLogs()
  }

  /** For a version whose code could not be described when it came. A trial run goes without: it tells the reason. */
  async function describe(edited: SmartCompVersion, isTrial: boolean): Promise<void> {
    const described = setCode(edited, edited.smartCode, isTrial ? quiet : {})
    if (isTrial) return void (await described.catch(console.warn))
    if (await described) return
    void message.error(t('smartComponent.parseComponentMetaFailed'))
    throw new ToldError('The code has no description')
  }

  async function save(isTrial = false): Promise<string | undefined> {
    // What is being typed into the form belongs to it.
    announce('hand-over-typing')
    const edited = editingSmartComp.value
    if (!edited) return undefined
    const robotId = process.project.id
    const isStillOpen = process.stillOpen()
    if (!edited.title) await describe(edited, isTrial)
    const send = (smartId: string) =>
      smartSave({ robotId, smartId, smartType: edited.smartType, detail: { versionList: versionList.value } })

    const key = edited.key ?? smartAtomKey(await send(''))
    let sent: SmartCompVersion[]
    do {
      sent = versionList.value = versionList.value.map((entry) => ({ ...entry, key }))
      sentLists.push(sent)
      await send(smartIdOfKey(key))
      storedList = sent
      // A slow service leaves time to type on.
      announce('hand-over-typing')
    } while (!visit.signal.aborted && !isEqual(versionList.value, sent))
    if (isStillOpen()) useDefinitionStore().replaceDefinitions(sent.map((entry) => ({ ...entry, key })))
    const placed = sent.find(({ version }) => version === edited.version)
    if (visit.signal.aborted || !placed) return undefined
    // A debug run may have led to another one meanwhile.
    process.openProcess(ownProcessId)
    return (editedNodeId.value = placeInFlow(key, placed, { nodeId: editedNodeId.value, newIndex }))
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

  /** What an older draft must not replace: one text for each state that the service may hold by now. */
  function storedTexts(): [string, ...string[]] {
    const node = flow.nodes[flow.indexOfNode(editedNodeId.value)]
    const values = node && [node.alias, allParameters(node).map(({ key, value }) => [key, value])]
    const textOf = (list: readonly SmartCompVersion[]) =>
      JSON.stringify([
        values,
        list.map(({ version, smartCode, detail }) => [version, smartCode, detail?.chatHistory?.length]),
      ])
    return [textOf(storedList), ...sentLists.map(textOf)]
  }

  // Two first saves at once would make two components.
  const inTurn = createTurns()

  return {
    versionList,
    smartType,
    editingSmartComp,
    workingCode,
    isCodeDirty,
    hasUnsaved: () => hasTypedCode() || !isEqual(versionList.value, storedList),
    position,
    editedNodeId,
    loggedNumber,
    draft,
    restoreDraft,
    storedTexts,
    /** Aborts when the page is left. */
    signal: visit.signal,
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
    describedFrom,
    /** Saves all versions and puts the edited one into the flow. Answers its node's id, unless the page was left. */
    saveSmartComp: ({ isTrial = false } = {}) => inTurn(() => save(isTrial)),
  }
}

export type SmartComp = ReturnType<typeof createSmartComp>

export const [provideSmartComp, useSmartComp] = pageContext<SmartComp>('useSmartComp')
