import { inject, ref, shallowRef, watch, type InjectionKey } from 'vue'
import type { ProcessReferences } from '@/automation/atoms/row/references'
import { allParameters } from '@/automation/flow/flow-node'
import { piecesOf } from '@/automation/flow/form-value'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'

/** What the parameter table shares with its controls in the panel's tab bar. */
export function createConfigParamsState() {
  const flow = useFlowStore()
  const process = useProcessStore()

  const searchText = ref('')
  /** The uses of one parameter; while there are such, they are shown in place of the table. */
  const quotedData = shallowRef<{ name: string; items: ProcessReferences[] }>()

  function findQuoted(name: string): void {
    const atoms = flow.nodes.flatMap((node, index) => {
      const pieces = allParameters(node).flatMap(({ value }) => piecesOf(value))
      const isUser = pieces.some(({ type, value }) => type === 'p_var' && value === name)
      const row = isUser && flow.rowAt(index)
      return row ? [{ line: index + 1, node: () => row }] : []
    })
    const uses = { processId: process.activeProcessId, processName: process.activeProcess?.name ?? '', atoms }
    quotedData.value = { name, items: atoms.length > 0 ? [uses] : [] }
  }

  const closeQuoted = () => (quotedData.value = undefined)
  watch(() => process.activeProcessId, closeQuoted)

  return { searchText, quotedData, findQuoted, closeQuoted }
}

export const configParamsKey: InjectionKey<ReturnType<typeof createConfigParamsState>> =
  Symbol('configParams')

export function injectConfigParamsState() {
  const state = inject(configParamsKey)
  if (!state) throw new Error('The parameter tab works inside the bottom panel only')
  return state
}
