/*
 * Turns saved nodes into rows in two steps: `nodeAt` finds the editor node and fills in the
 * options of inputs that call a process or module, then `toRow` adds display state and errors.
 * Both steps cache by object identity, so a row can be reused only if `nodeAt` keeps returning the
 * same node.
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

/**
 * If the filters name both kinds, Process wins because it is tested first.
 */
const getCalledKind = ({ formType }: FormItem) =>
  (['Process', 'PyModule'] as const).find((kind) => formType?.params?.filters?.includes(kind))

function withProcessOptions(item: FormItem, optionsByKind: ProcessOptions): FormItem {
  const kind = getCalledKind(item)
  return kind ? { ...item, options: optionsByKind[kind] } : item
}

/**
 * Creates the rows that display the actions of a flow. Each row is created when it is needed. The same object
 * is returned again until something in the row changes, so that Vue doesn't render the row again.
 */
export function createFlowRowBuilder(nodes: Ref<readonly SavedNode[]>) {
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
    // Keeping the former object when the options are equal also keeps its `callers`. A real
    // change, such as a renamed process, starts an empty map, so calling nodes are copied again
    // and get new rows.
    return former && isEqual(former.options, options) ? former : { options, callers: new WeakMap() }
  })

  function nodeAt(index: number): FlowNode | undefined {
    const saved = nodes.value[index]
    const node = saved && definitions.editorNodeOf(saved)
    // Also covers an index outside the list, where `node` is undefined.
    if (!node?.inputList.some(getCalledKind)) return node

    const { options, callers } = callable.value
    const caller = callers.get(node) ?? {
      ...node,
      inputList: node.inputList.map((item) => withProcessOptions(item, options)),
    }
    callers.set(node, caller)
    return caller
  }

  function toRow(node: FlowNode, rowState: Omit<RowState, 'nodeError'>, structureError?: string): FlowRow {
    const errors = node.isUnknown ? [t('flowModel.unknownAtom', { key: node.key })] : collectNodeErrors(node)
    const state = { ...rowState, nodeError: structureError ? [...errors, structureError] : errors }
    const cached = rows.get(node)
    // `state` is a new object on each call, so only a comparison by content can find it unchanged.
    if (cached && isEqual(cached.state, state)) return cached.row

    const row = { ...node, ...state }
    rows.set(node, { state, row })
    return row
  }

  return { nodeAt, toRow }
}
