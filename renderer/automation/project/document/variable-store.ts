import { memoize } from 'es-toolkit'
import { defineStore } from 'pinia'
import { computed } from 'vue'
import type { FormItem } from '@/api/console/atoms'
import {
  createGlobal,
  deleteGlobal,
  getAllGlobals,
  saveGlobal,
  type GlobalVariable,
} from '@/api/console/globals'
import { resolveToList } from '@/api/request'
import { hasExpressions, getOutputsWithVisibility } from '@/automation/flow/dynamics'
import type { SavedNode } from '@/automation/flow/flow-node'
import { getNodeVariables, type FlowVariable } from '@/automation/flow/flow-variables'
import type { StoredVariable } from '@/automation/flow/form-value'
import { createUnusedName } from '@/automation/flow/names'
import { createVariableReferenceUpdater } from '@/automation/flow/references'
import { ignoreLostResponse } from '@/foundation/transport/temporary-failure'
import { useDefinitionStore } from './definition-store'
import { emitPageEvent } from './document-events'
import { useFlowStore } from './flow-store'
import { createLoadableValue } from './loadable-value'
import { useParameterStore } from './parameter-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'

/**
 * The global variables of the open robot, and the flow variables: the results of actions, which later actions
 * can use.
 */
export const useVariableStore = defineStore('variable', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const flow = useFlowStore()
  const definitions = useDefinitionStore()
  const saving = useSavingStore()
  const parameterStore = useParameterStore()

  const storedGlobals = (robotId: string) => resolveToList(getAllGlobals({ robotId }))
  const list = createLoadableValue(async () => (await storedGlobals(process.project.id)).toReversed(), [])

  /** All global variables of the robot, starting with the newest. */
  const globalVariableList = computed(() => list.state.value)
  const globalNames = computed(() => globalVariableList.value.map(({ varName }) => varName))
  const storedVariables = computed<StoredVariable[]>(() => [
    ...globalVariableList.value.map(({ varName, varValue }) => ({ varName: `gv['${varName}']`, varValue })),
    ...parameterStore.parameters,
  ])

  /**
   * Whether the robot has no global variable with this name. Returns false until the variables are loaded.
   */
  const isMissing = (name: string) => list.isLoaded.value && !globalNames.value.includes(name)
  const findGlobal = (id: string) => globalVariableList.value.find(({ globalId }) => globalId === id)

  async function addGlobalVariableList(): Promise<GlobalVariable | undefined> {
    const robotId = process.project.id
    const isStillOpen = process.createOpenCheck()
    await list.ensureLoaded()
    const varName = createUnusedName(globalNames.value, 'g_variable')
    const variable = { robotId, globalId: '', varName, varType: 'Any', varValue: '', varDescribe: '' }
    await createGlobal(variable).catch((failure) => {
      // The server may have created the variable although the request has failed. Load the list again, so
      // that the next new variable doesn't get the same name.
      if (isStillOpen()) void list.execute()
      throw failure
    })
    if (isStillOpen()) await list.execute()
    return globalVariableList.value.find((held) => held.varName === varName)
  }

  /**
   * Sends the new name of a global variable to the server. If the response gets lost, checks whether the
   * server has stored the new name nevertheless, because the actions that use the variable must then be
   * updated.
   */
  const sendRenamed = (robotId: string, renamed: GlobalVariable) =>
    ignoreLostResponse(saveGlobal(renamed), async () => {
      const { globalId, varName } = renamed
      const stored = await storedGlobals(robotId)
      return stored.some((held) => held.globalId === globalId && held.varName === varName)
    })

  /**
   * Changes a global variable, or deletes it if `changed` is undefined. Before the variable is renamed or
   * deleted, all flows are loaded, because the actions that use the variable must be updated. If a flow can't
   * be loaded, the variable stays unchanged.
   */
  async function changeGlobal(globalId: string, changed?: GlobalVariable): Promise<void> {
    const robotId = process.project.id
    const isStillOpen = process.createOpenCheck()
    const varName = findGlobal(globalId)?.varName
    const otherNames = globalNames.value
    const isNameChanged = varName !== undefined && varName !== changed?.varName
    if (isNameChanged) {
      await saving.readNewestVersions()
      // Wait until the list of variables is loaded. If the list arrived after the change, it could still
      // contain the old name.
      await list.ensureLoaded()
    }
    if (!changed) await deleteGlobal({ robotId, globalId })
    else await (isNameChanged ? sendRenamed(robotId, changed) : saveGlobal(changed))
    if (!isStillOpen()) return

    list.state.value = list.state.value.flatMap((held) =>
      held.globalId === globalId ? (changed ?? []) : held,
    )
    // Load the list again. If an older request for the list is still in progress, its response is then
    // ignored, because it could still contain a deleted variable.
    void list.execute()
    if (!isNameChanged) return
    emitPageEvent('store-typed-text')
    const update = createVariableReferenceUpdater({
      varType: 'g_var',
      varName,
      newVarName: changed?.varName,
      otherNames,
    })
    doc.updateNodesAndHistory(update)
    const following: Promise<unknown>[] = []
    if (changed) emitPageEvent('global-renamed', update, following)
    await Promise.all(following)
  }

  const saveGlobalVariableList = (variable: GlobalVariable) =>
    saving.delayNextSave(changeGlobal(variable.globalId, { ...variable }), variable.varName)
  const deleteGlobalVariableList = (globalId: string) => saving.delayNextSave(changeGlobal(globalId))

  /**
   * The flow variables that each action creates, so that they are computed only once. An action is never
   * modified, but replaced by a new object. So its variables stay valid as long as the action keeps its
   * index.
   */
  const cache = new WeakMap<SavedNode, { index: number; defined?: FormItem[]; variables: FlowVariable[] }>()

  function variablesOf(node: SavedNode, index: number, defined?: FormItem[]): FlowVariable[] {
    if (!node.outputList?.length) return []
    const cached = cache.get(node)
    if (cached?.index === index && cached.defined === defined) return cached.variables
    // Combine the action with its definition only if there are expressions to evaluate, because this takes
    // too long for thousands of actions.
    const outputs = hasExpressions(defined ?? [])
      ? getOutputsWithVisibility(definitions.editorNodeOf(node))
      : node.outputList.map(({ key, value }, outputIndex) => ({
          key,
          value,
          types: defined?.[outputIndex]?.types,
        }))
    const variables = getNodeVariables(node, outputs, index)
    cache.set(node, { index, defined, variables })
    return variables
  }

  /**
   * Returns the flow variables that are available at a position in the flow: the results of all actions above
   * this position. `kind` is the kind of form field for which the variables are needed. For `RESULT`, the
   * results of the action at this position are included. For any other kind, such as `INPUT`, they aren't.
   */
  function filterCurrentVariableListByType(
    kind: string,
    position = flow.indexOfNode(flow.activeId),
    processId = process.activeProcessId,
  ): FlowVariable[] {
    const nodeCount = kind === 'RESULT' ? position + 1 : position
    // Calls to another store are slow, so get the definition of each kind of action only once.
    const outputsOf = memoize((node: SavedNode) => definitions.definitionOf(node)?.outputList, {
      getCacheKey: ({ key, version }) => `${key} ${version}`,
    })
    const nodesAbove = doc.getProcessNodes(processId).slice(0, Math.max(nodeCount, 0))
    return nodesAbove.flatMap((node, index) => variablesOf(node, index, outputsOf(node)))
  }

  return {
    globalVariableList,
    globalNames,
    storedVariables,
    isMissing,
    isLoaded: list.isLoaded,
    hasFailed: list.hasFailed,
    load: list.execute,
    reset: list.reset,
    addGlobalVariableList,
    saveGlobalVariableList,
    deleteGlobalVariableList,
    filterCurrentVariableListByType,
  }
})
