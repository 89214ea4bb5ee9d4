import { isGroupKey } from './blocks'
import type { SavedItem, SavedNode } from './flow-node'
import { resultNames } from './flow-variables'
import { piecesOf } from './form-value'
import { newNodeId, nextGroupName, nextResultVarName } from './names'
import { piecesWithin, renameVariables, rewritePieces, variablesIn } from './references'

/** The kinds of pieces that can name a result. */
const READS_RESULT = ['var', 'python']
const INPUTS = ['inputList', 'advanced', 'exception'] as const

/** What the rows read before they set it themselves, such as a sum that they add to. */
function namesReadFirst(nodes: readonly SavedNode[]): Set<string> {
  const read = new Set<string>()
  const set = new Set<string>()
  for (const node of nodes) {
    if (node.disabled) continue
    const pieces = piecesWithin(INPUTS.map((list) => node[list]))
    for (const { type, value } of pieces) {
      if (!READS_RESULT.includes(type)) continue
      for (const name of variablesIn(value)) if (!set.has(name)) read.add(name)
    }
    for (const name of resultNames([node], [])) set.add(name)
  }
  return read
}

/**
 * A result whose name is taken in the flow gets another one. The shared names stay, whoever sets them too, and so do
 * those that would be read before anything has set them.
 */
export function withFreeResults(
  copied: readonly SavedNode[],
  flow: readonly SavedNode[],
  sharedNames: readonly string[],
): SavedNode[] {
  const taken = resultNames(flow, [])
  const names = resultNames([...flow, ...copied], sharedNames)
  const newNames = new Map<string, string>()
  const lastNumbers = new Map<string, number>()
  const keptNames = new Set([...sharedNames, ...namesReadFirst(copied)])

  function renameResult(output: SavedItem): SavedItem {
    const [piece, ...more] = piecesOf(output.value)
    if (piece?.type !== 'var' || !piece.value || more.length > 0) return output
    if (!taken.has(piece.value) || keptNames.has(piece.value)) return output
    // A variable that is set twice stays one variable.
    const value = newNames.get(piece.value) ?? nextResultVarName(output.key, names, lastNumbers)
    newNames.set(piece.value, value)
    return { ...output, value: [{ ...piece, value }] }
  }

  const renamed = copied.map((node) => ({ ...node, outputList: node.outputList?.map(renameResult) }))

  return renamed.map((node) =>
    rewritePieces(
      node,
      (piece) =>
        READS_RESULT.includes(piece.type)
          ? { ...piece, value: renameVariables(piece.value, newNames) }
          : piece,
      INPUTS,
    ),
  )
}

/** Copies for a flow, with ids and group names of their own. */
export function preparePastedNodes(
  copied: readonly SavedNode[],
  flow: readonly SavedNode[],
  globalNames: readonly string[],
): SavedNode[] {
  const groupName = nextGroupName(flow)
  return withFreeResults(copied, flow, globalNames).map((node) => ({
    ...node,
    id: newNodeId(node.key),
    alias: isGroupKey(node.key) ? groupName : node.alias,
  }))
}
