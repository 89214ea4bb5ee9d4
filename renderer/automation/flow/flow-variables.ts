import { difference, partition } from 'es-toolkit'
import type { AtomDefinition, FormItem, ValueItem } from '@/api/console/atoms'
import { isProcessCallKey } from './atom-keys'
import type { SavedNode } from './flow-node'
import { piecesOf } from './form-value'
import { callsProcess } from './references'

/** The result of a node, which the nodes below it can use. */
export interface FlowVariable {
  id: string
  types: string
  rowNum: number
  anotherName: string
  atomId: string
  value: ValueItem[]
  /** Of a custom dialog: its design. */
  dialogResult: string
}

const namedPieces = ({ value }: FormItem) => piecesOf(value).filter((piece) => piece.value)

function designOf({ key, inputList }: SavedNode): string {
  const design =
    key === 'Dialog.custom_box' && inputList?.find((item) => item.key === 'design_interface')?.value
  if (!design) return ''
  return typeof design === 'string' ? design : JSON.stringify(design)
}

/** `outputs` are the node's with their types; one whose condition doesn't hold has `show` false. */
export function variablesOfNode(
  node: SavedNode,
  outputs: readonly FormItem[],
  index: number,
): FlowVariable[] {
  return outputs.flatMap((output, place) => {
    const value = namedPieces(output)
    if (value.length === 0 || output.show === false) return []
    return {
      id: `${node.id}-${place}`,
      types: output.types ?? 'Any',
      rowNum: index + 1,
      anotherName: node.alias,
      atomId: node.id,
      value,
      dialogResult: designOf(node),
    }
  })
}

/** The names that a new result can't have. */
export function resultNames(nodes: readonly SavedNode[], globalNames: readonly string[]): Set<string> {
  const names = new Set(globalNames)
  for (const { outputList } of nodes) {
    outputList?.forEach((output) =>
      piecesOf(output.value).forEach(({ type, value }) => type === 'var' && names.add(value)),
    )
  }
  return names
}

/** The results that hold the outputs of a process or module, and never those of another one. */
export function resultsOfCalls(nodes: readonly SavedNode[], resourceId: string): string[] {
  const [calls, others] = partition(
    nodes.filter(({ key }) => isProcessCallKey(key)),
    (node) => callsProcess(node, resourceId),
  )
  return difference([...resultNames(calls, [])], [...resultNames(others, [])])
}

/** The variable of a type that is set nearest above a position. */
export function nearestVariableOf(
  type: string,
  above: readonly SavedNode[],
  definitionOf: (node: SavedNode) => AtomDefinition | undefined,
): ValueItem | undefined {
  const placeIn = (node: SavedNode) =>
    definitionOf(node)?.outputList?.findIndex(({ types }) => types === type) ?? -1
  const node = above.findLast((candidate) => placeIn(candidate) >= 0)
  return node && piecesOf(node.outputList?.[placeIn(node)]?.value)[0]
}
