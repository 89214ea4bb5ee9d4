import { isGroupKey } from './blocks'
import type { SavedItem, SavedNode } from './flow-node'
import { resultNames } from './flow-variables'
import { piecesOf } from './form-value'
import { newNodeId, nextGroupName, nextResultVarName } from './names'
import { renameVariables, rewritePieces } from './references'

/** The kinds of pieces that can name a result. */
const READS_RESULT = ['var', 'python']

/** A result whose name is taken in the flow gets another one. The shared names stay, whoever sets them too. */
export function withFreeResults(
  copied: readonly SavedNode[],
  flow: readonly SavedNode[],
  sharedNames: readonly string[],
): SavedNode[] {
  const taken = resultNames(flow, [])
  const names = resultNames([...flow, ...copied], sharedNames)
  const newNames = new Map<string, string>()

  function renameResult(output: SavedItem): SavedItem {
    const [piece, ...more] = piecesOf(output.value)
    if (piece?.type !== 'var' || !piece.value || more.length > 0) return output
    if (!taken.has(piece.value) || sharedNames.includes(piece.value)) return output
    // A variable that is set twice stays one variable.
    const value = newNames.get(piece.value) ?? nextResultVarName(output.key, names)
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
      ['inputList', 'advanced', 'exception'],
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
