import { difference, partition } from 'es-toolkit'
import type { AtomDefinition, FormItem, ValueItem } from '@/api/console/atoms'
import { isProcessCallKey } from './atom-keys'
import type { SavedNode } from './flow-node'
import { getValueItems } from './form-value'
import { callsProcess } from './references'

/** A flow variable: the result of an action, which all later actions of the flow can use. */
export interface FlowVariable {
  id: string
  types: string
  rowNum: number
  anotherName: string
  atomId: string
  value: ValueItem[]
  /**
   * The design of the dialog that the action shows. Empty if the action shows no dialog that the user has
   * designed.
   */
  dialogResult: string
}

const namedPieces = ({ value }: FormItem) => getValueItems(value).filter((piece) => piece.value)

function designOf({ key, inputList }: SavedNode): string {
  const design =
    key === 'Dialog.custom_box' && inputList?.find((item) => item.key === 'design_interface')?.value
  if (!design) return ''
  return typeof design === 'string' ? design : JSON.stringify(design)
}

/**
 * Returns the flow variables in which an action stores its results. `outputs` are the output parameters of
 * the action. Outputs with `show: false` aren't available and are left out.
 */
export function getNodeVariables(
  node: SavedNode,
  outputs: readonly FormItem[],
  rowIndex: number,
): FlowVariable[] {
  return outputs.flatMap((output, outputIndex) => {
    const value = namedPieces(output)
    if (value.length === 0 || output.show === false) return []
    return {
      id: `${node.id}-${outputIndex}`,
      types: output.types ?? 'Any',
      rowNum: rowIndex + 1,
      anotherName: node.alias,
      atomId: node.id,
      value,
      dialogResult: designOf(node),
    }
  })
}

/** Returns the names of all flow variables and global variables. A new variable must have another name. */
export function collectVariableNames(
  nodes: readonly SavedNode[],
  globalNames: readonly string[],
): Set<string> {
  const names = new Set(globalNames)
  for (const { outputList } of nodes) {
    outputList?.forEach((output) =>
      getValueItems(output.value).forEach(({ type, value }) => type === 'var' && names.add(value)),
    )
  }
  return names
}

/**
 * Returns the names of the variables that contain the outputs of the given sub-flow or Python module.
 * Variables that also contain outputs of another sub-flow are left out.
 */
export function findOutputVariableNames(nodes: readonly SavedNode[], flowOrModuleId: string): string[] {
  const [calls, others] = partition(
    nodes.filter(({ key }) => isProcessCallKey(key)),
    (node) => callsProcess(node, flowOrModuleId),
  )
  return difference([...collectVariableNames(calls, [])], [...collectVariableNames(others, [])])
}

/**
 * Returns the variable of the given type that was set last before an action. `nodesAbove` contains all
 * actions above this action.
 */
export function findNearestVariable(
  type: string,
  nodesAbove: readonly SavedNode[],
  getDefinition: (node: SavedNode) => AtomDefinition | undefined,
): ValueItem | undefined {
  const placeIn = (node: SavedNode) =>
    getDefinition(node)?.outputList?.findIndex(({ types }) => types === type) ?? -1
  const node = nodesAbove.findLast((candidate) => placeIn(candidate) >= 0)
  return node && getValueItems(node.outputList?.[placeIn(node)]?.value)[0]
}
