import { isGroupAction } from './blocks'
import type { SavedItem, SavedNode } from './flow-node'
import { collectVariableNames } from './flow-variables'
import { getValueItems } from './form-value'
import { newNodeId, nextGroupName, nextResultVarName } from './names'
import { findValueItems, renameVariables, changeValueItems, findVariableNames } from './references'

/** The types of `ValueItem`s that can contain a flow variable. */
const READS_RESULT = ['var', 'python']
const INPUTS = ['inputList', 'advanced', 'exception'] as const

/**
 * Returns the names of the variables that the actions read before they set them. For example, an action may
 * add a number to a total that was set elsewhere.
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
 * Renames the flow variables that copied actions set, if their names are already used in the flow. Global
 * variables keep their names, and so do variables that the copied actions read before they set them.
 */
export function renameConflictingVariables(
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
    // If several copied actions set the same variable, all of them get the same new name for it.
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
 * Copies actions so that they can be inserted into a flow. The copies get new ids and, if necessary, new
 * names for their variables and groups.
 */
export function copyNodesForPasting(
  copiedNodes: readonly SavedNode[],
  flowNodes: readonly SavedNode[],
  globalNames: readonly string[],
): SavedNode[] {
  const groupName = nextGroupName(flowNodes)
  return renameConflictingVariables(copiedNodes, flowNodes, globalNames).map((node) => ({
    ...node,
    id: newNodeId(node.key),
    alias: isGroupAction(node.key) ? groupName : node.alias,
  }))
}
