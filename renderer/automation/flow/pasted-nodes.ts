import { isGroupKey } from './blocks'
import type { SavedItem, SavedNode } from './flow-node'
import { collectVariableNames } from './flow-variables'
import { getValueItems } from './form-value'
import { newNodeId, nextGroupName, nextResultVarName } from './names'
import { findValueItems, renameVariables, changeValueItems, findVariableNames } from './references'

/** The types of `ValueItem`s that can refer to the result of a node. */
const READS_RESULT = ['var', 'python']
const INPUTS = ['inputList', 'advanced', 'exception'] as const

/**
 * Returns the variables that the nodes read before they set them. For example, a node may add a number to a
 * total that is initialised elsewhere.
 */
function namesReadFirst(nodes: readonly SavedNode[]): Set<string> {
  const read = new Set<string>()
  const set = new Set<string>()
  for (const node of nodes) {
    if (node.disabled) continue
    const pieces = findValueItems(INPUTS.map((list) => node[list]))
    for (const { type, value } of pieces) {
      if (!READS_RESULT.includes(type)) continue
      for (const name of findVariableNames(value)) if (!set.has(name)) read.add(name)
    }
    for (const name of collectVariableNames([node], [])) set.add(name)
  }
  return read
}

/**
 * Renames the results of copied nodes if their names are already used in the flow. Two kinds of variables
 * keep their names: global variables, and variables that the copied nodes read before they set them.
 */
export function renameTakenResults(
  copiedNodes: readonly SavedNode[],
  flowNodes: readonly SavedNode[],
  globalNames: readonly string[],
): SavedNode[] {
  const taken = collectVariableNames(flowNodes, [])
  const names = collectVariableNames([...flowNodes, ...copiedNodes], globalNames)
  const newNames = new Map<string, string>()
  const lastNumbers = new Map<string, number>()
  const keptNames = new Set([...globalNames, ...namesReadFirst(copiedNodes)])

  function renameResult(output: SavedItem): SavedItem {
    const [piece, ...more] = getValueItems(output.value)
    if (piece?.type !== 'var' || !piece.value || more.length > 0) return output
    if (!taken.has(piece.value) || keptNames.has(piece.value)) return output
    // If several copied nodes set the same variable, all of them get the same new name.
    const value = newNames.get(piece.value) ?? nextResultVarName(output.key, names, lastNumbers)
    newNames.set(piece.value, value)
    return { ...output, value: [{ ...piece, value }] }
  }

  const renamed = copiedNodes.map((node) => ({ ...node, outputList: node.outputList?.map(renameResult) }))

  return renamed.map((node) =>
    changeValueItems(
      node,
      (piece) =>
        READS_RESULT.includes(piece.type)
          ? { ...piece, value: renameVariables(piece.value, newNames) }
          : piece,
      INPUTS,
    ),
  )
}

/**
 * Copies nodes so that they can be inserted into a flow. The copies get new ids and, if necessary, new names
 * for their results and groups.
 */
export function preparePastedNodes(
  copiedNodes: readonly SavedNode[],
  flowNodes: readonly SavedNode[],
  globalNames: readonly string[],
): SavedNode[] {
  const groupName = nextGroupName(flowNodes)
  return renameTakenResults(copiedNodes, flowNodes, globalNames).map((node) => ({
    ...node,
    id: newNodeId(node.key),
    alias: isGroupKey(node.key) ? groupName : node.alias,
  }))
}
