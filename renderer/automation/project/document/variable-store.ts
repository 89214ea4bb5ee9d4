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
import { orNoRows } from '@/api/request'
import { hasDynamics, withConditions } from '@/automation/flow/dynamics'
import type { SavedNode } from '@/automation/flow/flow-node'
import { variablesOfNode, type FlowVariable } from '@/automation/flow/flow-variables'
import { nextFreeName } from '@/automation/flow/names'
import { updateVariableUses } from '@/automation/flow/references'
import { orArrived } from '@/foundation/transport/may-pass'
import { useDefinitionStore } from './definition-store'
import { announce } from './document-events'
import { useFlowStore } from './flow-store'
import { loadable } from './loadable'
import { useParameterStore } from './parameter-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'

/** The global variables of the open robot, and the results that a row can use. */
export const useVariableStore = defineStore('variable', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const flow = useFlowStore()
  const definitions = useDefinitionStore()
  const saving = useSavingStore()
  const parameterStore = useParameterStore()

  const storedGlobals = (robotId: string) => orNoRows(getAllGlobals({ robotId }))
  const list = loadable(async () => (await storedGlobals(process.project.id)).toReversed(), [])

  /** The newest first. */
  const globalVariableList = computed(() => list.state.value)
  const globalNames = computed(() => globalVariableList.value.map(({ varName }) => varName))
  const storedVariables = computed(() => [...globalVariableList.value, ...parameterStore.parameters])

  /** False also while the list hasn't loaded. */
  const lacks = (name: string) => list.isLoaded.value && !globalNames.value.includes(name)
  const findGlobal = (id: string) => globalVariableList.value.find(({ globalId }) => globalId === id)

  async function addGlobalVariableList(): Promise<GlobalVariable | undefined> {
    const robotId = process.project.id
    const isStillOpen = process.stillOpen()
    await list.ensure()
    const varName = nextFreeName(globalNames.value, 'g_variable')
    const variable = { robotId, globalId: '', varName, varType: 'Any', varValue: '', varDescribe: '' }
    await createGlobal(variable).catch((failure) => {
      // It may be there all the same, and its name would be proposed again.
      if (isStillOpen()) void list.execute()
      throw failure
    })
    if (isStillOpen()) await list.execute()
    return globalVariableList.value.find((held) => held.varName === varName)
  }

  /** The uses must follow a new name also where only its answer was lost. */
  const sendName = (robotId: string, renamed: GlobalVariable) =>
    orArrived(saveGlobal(renamed), async () => {
      const { globalId, varName } = renamed
      const stored = await storedGlobals(robotId)
      return stored.some((held) => held.globalId === globalId && held.varName === varName)
    })

  /** Without `changed` it is deleted. Its name changes at the service only when its uses can follow. */
  async function changeGlobal(globalId: string, changed?: GlobalVariable): Promise<void> {
    const robotId = process.project.id
    const isStillOpen = process.stillOpen()
    const varName = findGlobal(globalId)?.varName
    const otherNames = globalNames.value
    const touchesUses = varName !== undefined && varName !== changed?.varName
    if (touchesUses) {
      await saving.catchUp()
      // An answer from before the change would bring the old name back.
      await list.ensure()
    }
    if (!changed) await deleteGlobal({ robotId, globalId })
    else await (touchesUses ? sendName(robotId, changed) : saveGlobal(changed))
    if (!isStillOpen()) return

    list.state.value = list.state.value.flatMap((held) =>
      held.globalId === globalId ? (changed ?? []) : held,
    )
    // The newest answer counts, so a deleted one doesn't come back with that of an earlier save.
    void list.execute()
    if (!touchesUses) return
    announce('hand-over-typing')
    const update = updateVariableUses({ varType: 'g_var', varName, newVarName: changed?.varName, otherNames })
    doc.rewriteNodes(update)
    const following: Promise<unknown>[] = []
    if (changed) announce('global-renamed', update, following)
    await Promise.all(following)
  }

  const saveGlobalVariableList = (variable: GlobalVariable) =>
    saving.beforeNextSave(changeGlobal(variable.globalId, { ...variable }), variable.varName)
  const deleteGlobalVariableList = (globalId: string) => saving.beforeNextSave(changeGlobal(globalId))

  /** Nodes are replaced and never changed, so what was found out about one holds while it stays in its row. */
  const known = new WeakMap<SavedNode, { index: number; defined?: FormItem[]; variables: FlowVariable[] }>()

  function variablesOf(node: SavedNode, index: number, defined?: FormItem[]): FlowVariable[] {
    if (!node.outputList?.length) return []
    const found = known.get(node)
    if (found?.index === index && found.defined === defined) return found.variables
    // The editor form is dear for thousands of rows, and only expressions need it.
    const outputs = hasDynamics(defined ?? [])
      ? withConditions(definitions.editorNodeOf(node))
      : node.outputList.map(({ key, value }, place) => ({ key, value, types: defined?.[place]?.types }))
    const variables = variablesOfNode(node, outputs, index)
    known.set(node, { index, defined, variables })
    return variables
  }

  /** The results of the nodes above a position; a result may also name those of its own node. */
  function filterCurrentVariableListByType(
    kind: string,
    position = flow.indexOfNode(flow.activeId),
    processId = process.activeProcessId,
  ): FlowVariable[] {
    const count = kind === 'RESULT' ? position + 1 : position
    // A call into another store is dear too: one for each kind of atom.
    const outputsOf = memoize((node: SavedNode) => definitions.definitionOf(node)?.outputList, {
      getCacheKey: ({ key, version }) => `${key} ${version}`,
    })
    const above = doc.getProcessNodes(processId).slice(0, Math.max(count, 0))
    return above.flatMap((node, index) => variablesOf(node, index, outputsOf(node)))
  }

  return {
    globalVariableList,
    globalNames,
    storedVariables,
    lacks,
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
