/*
 * Supplies flow nodes and their display rows on demand, with the callable processes and modules
 * offered as options. `callable` holds the options together with the node copies made from them,
 * and `rows` holds the last row made for each node. A row is reused when both its node object and
 * its state are unchanged.
 */
import { isEqual } from 'es-toolkit'
import { computed, type Ref } from 'vue'
import type { FormItem, FormOption } from '@/api/console/atoms'
import type { FlowNode, FlowRow, SavedNode } from '@/automation/flow/flow-node'
import { collectNodeErrors } from '@/automation/flow/form-value'
import { t } from '@/foundation/i18n/i18n'
import { useDefinitionStore } from './definition-store'
import { useProcessStore } from './process-store'

type RowState = Omit<FlowRow, keyof FlowNode>

interface ProcessOptions {
  Process: FormOption[]
  PyModule: FormOption[]
}

const calledKindOf = ({ formType }: FormItem) =>
  (['Process', 'PyModule'] as const).find((kind) => formType?.params?.filters?.includes(kind))

function withProcessOptions(item: FormItem, offered: ProcessOptions): FormItem {
  const kind = calledKindOf(item)
  return kind ? { ...item, options: offered[kind] } : item
}

/** Makes nodes and rows as they are asked for, and answers the same object while nothing about it has changed. */
export function useFlowRows(nodes: Ref<readonly SavedNode[]>) {
  const process = useProcessStore()
  const definitions = useDefinitionStore()
  const rows = new WeakMap<FlowNode, { state: RowState; row: FlowRow }>()

  const callable = computed<{ options: ProcessOptions; callers: WeakMap<FlowNode, FlowNode> }>((former) => {
    const optionsOf = (category: string) =>
      process.processList
        .filter(
          (item) => item.resourceCategory === category && !item.isMain && item !== process.activeProcess,
        )
        .map(({ name, resourceId }) => ({ label: name, value: resourceId }))
    const options = { Process: optionsOf('process'), PyModule: optionsOf('module') }
    // `former` is undefined on the first run. Later, equal options keep the copies in `callers`
    // valid, while changed ones discard them all at once.
    return former && isEqual(former.options, options) ? former : { options, callers: new WeakMap() }
  })

  function nodeAt(index: number): FlowNode | undefined {
    const saved = nodes.value[index]
    const node = saved && definitions.editorNodeOf(saved)
    if (!node?.inputList.some(calledKindOf)) return node

    const { options, callers } = callable.value
    // The copy leaves the definition store's node untouched, and storing it means the next call
    // returns the same object, which `toRow` needs to find its cached row.
    const caller = callers.get(node) ?? {
      ...node,
      inputList: node.inputList.map((item) => withProcessOptions(item, options)),
    }
    callers.set(node, caller)
    return caller
  }

  function toRow(node: FlowNode, placing: Omit<RowState, 'nodeError'>, structureError?: string): FlowRow {
    // An unknown action reports just that error and its form isn't checked; a structure error is
    // still added after it.
    const errors = node.isUnknown ? [t('flowModel.unknownAtom', { key: node.key })] : collectNodeErrors(node)
    const state = { ...placing, nodeError: structureError ? [...errors, structureError] : errors }
    const made = rows.get(node)
    if (made && isEqual(made.state, state)) return made.row

    const row = { ...node, ...state }
    rows.set(node, { state, row })
    return row
  }

  return { nodeAt, toRow }
}
