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
import { orEmptyList } from '@/api/request'
import { hasExpressions, getOutputsWithVisibility } from '@/automation/flow/dynamics'
import type { SavedNode } from '@/automation/flow/flow-node'
import { getNodeVariables, type FlowVariable } from '@/automation/flow/flow-variables'
import { createUnusedName } from '@/automation/flow/names'
import { createVariableUpdater } from '@/automation/flow/references'
import { ignoreLostResponse } from '@/foundation/transport/temporary-failure'
import { useDefinitionStore } from './definition-store'
import { emitPageEvent } from './document-events'
import { useFlowStore } from './flow-store'
import { createLoadableValue } from './loadable-value'
import { useParameterStore } from './parameter-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'

/** The global variables of the open robot, and the results of nodes that other nodes can use. */
export const useVariableStore = defineStore('variable', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const flow = useFlowStore()
  const definitions = useDefinitionStore()
  const saving = useSavingStore()
  const parameterStore = useParameterStore()

  const storedGlobals = (robotId: string) => orEmptyList(getAllGlobals({ robotId }))
  const list = createLoadableValue(async () => (await storedGlobals(process.project.id)).toReversed(), [])

  /** All global variables, starting with the newest. */
  const globalVariableList = computed(() => list.state.value)
  const globalNames = computed(() => globalVariableList.value.map(({ varName }) => varName))
  const storedVariables = computed(() => [...globalVariableList.value, ...parameterStore.parameters])

  /**
   * Returns true if no global variable has this name. As long as the list isn't loaded, the result is false.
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
      // The service may have created the variable although the request has failed. Load the list again, so
      // that the same name isn't suggested twice.
      if (isStillOpen()) void list.execute()
      throw failure
    })
    if (isStillOpen()) await list.execute()
    return globalVariableList.value.find((held) => held.varName === varName)
  }

  /**
   * Sends the new name of a global variable. If the service doesn't respond, reads the variables again: if
   * the variable was renamed nevertheless, the nodes that use it have to be updated.
   */
  const sendRenamed = (robotId: string, renamed: GlobalVariable) =>
    ignoreLostResponse(saveGlobal(renamed), async () => {
      const { globalId, varName } = renamed
      const stored = await storedGlobals(robotId)
      return stored.some((held) => held.globalId === globalId && held.varName === varName)
    })

  /**
   * Changes a global variable, or deletes it if `changed` is undefined. If the name changes, all nodes that
   * use the variable are updated. If their processes can't be loaded, the variable stays unchanged.
   */
  async function changeGlobal(globalId: string, changed?: GlobalVariable): Promise<void> {
    const robotId = process.project.id
    const isStillOpen = process.createOpenCheck()
    const varName = findGlobal(globalId)?.varName
    const otherNames = globalNames.value
    const isNameChanged = varName !== undefined && varName !== changed?.varName
    if (isNameChanged) {
      await saving.readNewestVersions()
      // Wait for a pending request for the list. Otherwise its response could arrive after the change and
      // still contain the old name.
      await list.ensureLoaded()
    }
    if (!changed) await deleteGlobal({ robotId, globalId })
    else await (isNameChanged ? sendRenamed(robotId, changed) : saveGlobal(changed))
    if (!isStillOpen()) return

    list.state.value = list.state.value.flatMap((held) =>
      held.globalId === globalId ? (changed ?? []) : held,
    )
    // Reload the list. This also makes sure that the response of an older request is ignored, which may still
    // contain a deleted variable.
    void list.execute()
    if (!isNameChanged) return
    emitPageEvent('store-typed-text')
    const update = createVariableUpdater({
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
   * Caches the variables of each node. Nodes are never modified, only replaced. So the cached variables are
   * valid as long as the node stays at the same index.
   */
  const cache = new WeakMap<SavedNode, { index: number; defined?: FormItem[]; variables: FlowVariable[] }>()

  function variablesOf(node: SavedNode, index: number, defined?: FormItem[]): FlowVariable[] {
    if (!node.outputList?.length) return []
    const cached = cache.get(node)
    if (cached?.index === index && cached.defined === defined) return cached.variables
    // Creating editor nodes for thousands of rows takes too long. They are only needed to evaluate
    // expressions.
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
   * Returns the results of all nodes above a position. For the kind `RESULT`, the results of the node at this
   * position are included.
   */
  function filterCurrentVariableListByType(
    kind: string,
    position = flow.indexOfNode(flow.activeId),
    processId = process.activeProcessId,
  ): FlowVariable[] {
    const nodeCount = kind === 'RESULT' ? position + 1 : position
    // Calls to another store are slow, so get the definition of each atom only once.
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
