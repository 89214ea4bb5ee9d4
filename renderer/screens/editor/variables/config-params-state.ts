import { inject, ref, shallowRef, watch, type InjectionKey } from 'vue'
import type { ProcessReferences } from '@/automation/atoms/row/references'
import { collectVariableNames } from '@/automation/flow/flow-variables'
import { createVariableReferenceUpdater } from '@/automation/flow/references'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'

/**
 * Creates the state of the tab that lists the parameters of a flow. The buttons of this tab in the tab bar
 * use the same state.
 */
export function createParameterTabState() {
  const flow = useFlowStore()
  const process = useProcessStore()

  const searchText = ref('')
  /**
   * The actions that use a certain parameter. Set after the user has searched for them. They are then
   * displayed instead of the list of parameters.
   */
  const quotedData = shallowRef<{ name: string; items: ProcessReferences[] }>()

  /**
   * Finds the actions that use a parameter, also inside expressions and tables. These are the actions that
   * would change if the parameter were renamed.
   */
  function findQuoted(name: string): void {
    const isSetByRow = collectVariableNames(flow.nodes, []).has(name)
    const rename = createVariableReferenceUpdater({
      varType: 'p_var',
      varName: name,
      newVarName: `${name}_`,
      isSetByRow,
    })
    const atoms = flow.nodes.flatMap((node, index) => {
      const row = rename(node) !== node && flow.rowAt(index)
      return row ? [{ line: index + 1, node: () => row }] : []
    })
    const uses = { processId: process.activeProcessId, processName: process.activeProcess?.name ?? '', atoms }
    quotedData.value = { name, items: atoms.length > 0 ? [uses] : [] }
  }

  const closeQuoted = () => (quotedData.value = undefined)
  watch(() => process.activeProcessId, closeQuoted)

  return { searchText, quotedData, findQuoted, closeQuoted }
}

export const parameterTabStateKey: InjectionKey<ReturnType<typeof createParameterTabState>> =
  Symbol('configParams')

export function injectParameterTabState() {
  const state = inject(parameterTabStateKey)
  if (!state) throw new Error('The parameter tab works inside the bottom panel only')
  return state
}
