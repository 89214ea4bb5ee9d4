import { isGroupKey } from './blocks'
import type { SavedItem, SavedNode } from './flow-node'
import { resultNames } from './flow-variables'
import { piecesOf } from './form-value'
import { newNodeId, nextGroupName, nextResultVarName } from './names'
import { renameVariables, rewritePieces } from './references'

/** The kinds of pieces that can name a result. */
const READS_RESULT = ['var', 'python']

/** Copies for a flow, with ids and group names of their own. A result whose name is taken gets another one. */
export function preparePastedNodes(
  copied: readonly SavedNode[],
  flow: readonly SavedNode[],
  globalNames: readonly string[],
): SavedNode[] {
  const groupName = nextGroupName(flow)
  const taken = resultNames(flow, [])
  const names = resultNames([...flow, ...copied], globalNames)
  const newNames = new Map<string, string>()

  function renameResult(output: SavedItem): SavedItem {
    const [piece, ...more] = piecesOf(output.value)
    if (piece?.type !== 'var' || !piece.value || more.length > 0) return output
    if (!taken.has(piece.value) || globalNames.includes(piece.value)) return output
    // A variable that is set twice stays one variable.
    const value = newNames.get(piece.value) ?? nextResultVarName(output.key, names)
    newNames.set(piece.value, value)
    return { ...output, value: [{ ...piece, value }] }
  }

  const pasted = copied.map((node) => ({
    ...node,
    id: newNodeId(node.key),
    alias: isGroupKey(node.key) ? groupName : node.alias,
    outputList: node.outputList?.map(renameResult),
  }))

  return pasted.map((node) =>
    rewritePieces(
      node,
      (piece) =>
        READS_RESULT.includes(piece.type)
          ? { ...piece, value: renameVariables(piece.value, newNames) }
          : piece,
      ['inputList', 'advanced', 'exception'],
    ),
  )
}
