import { difference, isPlainObject, uniq } from 'es-toolkit'
import type { SavedNode } from '@/automation/flow/flow-node'
import { collectVariableNames } from '@/automation/flow/flow-variables'
import { isSavedNodeList } from '@/automation/flow/node-forms'
import { copyNodesForPasting, renameConflictingVariables } from '@/automation/flow/pasted-nodes'
import { parseJson } from '@/foundation/helpers/parse-json'
import { t } from '@/foundation/i18n/i18n'
import { reportFailure } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { storage } from '@/foundation/platform/storage'
import { useDefinitionStore } from '../document/definition-store'
import { useFlowStore } from '../document/flow-store'
import { useProcessStore } from '../document/process-store'
import { useSavingStore } from '../document/saving-store'
import { useVariableStore } from '../document/variable-store'
import { insertNodes, findInsertionPlaceAfter, type InsertionPlace } from './insertion'
import { deleteFlowRows } from './removal'
import { checkBlocksAreComplete, getNodePositions } from './node-positions'

const STORAGE_KEY = 'clipBoardData'

/**
 * Undefined if the actions on the clipboard were copied. If they were cut, contains the id of their flow, and
 * the names of all results that the other actions of this flow had at that time.
 */
let cutSource: { processId: string; otherResults: ReadonlySet<string> } | undefined

/**
 * Prepares actions from the clipboard for insertion. Actions that were cut and are pasted into the same flow
 * keep their ids and the names of their results, because other actions may still use these results. In all
 * other cases, they get new ids and, if necessary, new names.
 */
function toPastedNodes(copiedNodes: readonly SavedNode[], { processId, nodes }: InsertionPlace): SavedNode[] {
  const { globalNames } = useVariableStore()
  const ids = new Set(nodes.map(({ id }) => id))
  return cutSource?.processId === processId && !copiedNodes.some(({ id }) => ids.has(id))
    ? renameConflictingVariables(copiedNodes, nodes, [...globalNames, ...cutSource.otherResults])
    : copyNodesForPasting(copiedNodes, nodes, globalNames)
}

/**
 * Writes the actions at the given positions of the active flow to the clipboard. If the storage is full,
 * shows an error message and returns false.
 */
function writeClipboard(type: 'copy' | 'cut', positions: readonly number[]): boolean {
  const { nodes } = useFlowStore()
  const { project, activeProcessId } = useProcessStore()
  const atoms = positions.flatMap((index) => nodes[index] ?? [])
  try {
    storage.set(STORAGE_KEY, JSON.stringify({ projectId: project.id, atoms, type }))
    const otherResults = collectVariableNames(difference(nodes, atoms), [])
    cutSource = type === 'cut' ? { processId: activeProcessId, otherResults } : undefined
    return true
  } catch {
    void message.error(t('flowModel.clipboardFull'))
    return false
  }
}

function readClipboard(): SavedNode[] {
  const record = parseJson(storage.get(STORAGE_KEY))
  return isPlainObject(record) && isSavedNodeList(record.atoms) ? record.atoms : []
}

export function copyAtoms(ids: readonly string[]): void {
  const positions = getNodePositions(ids)
  if (positions.length > 0 && writeClipboard('copy', positions)) void message.success(t('copySuccess'))
}

export function cutAtoms(ids: readonly string[]): void {
  const { tree, indexOfNode } = useFlowStore()
  const positions = getNodePositions(ids)
  if (positions.length === 0 || !checkBlocksAreComplete(positions)) return

  // Put the actions on the clipboard in the order in which the user has selected them. But if they contain a
  // block, such as If … End If, use the order of the flow: otherwise, the end of the block could come before
  // its start.
  const hasBlock = positions.some((index) => tree.blockAt(index)[1] !== index)
  const positionsAsSelected = uniq(ids)
    .map(indexOfNode)
    .filter((index) => index >= 0)
  if (writeClipboard('cut', hasBlock ? positions : positionsAsSelected)) deleteFlowRows(positions)
}

async function insertCopiedNodes(copiedNodes: readonly SavedNode[], position: number): Promise<void> {
  const flow = useFlowStore()
  // If the action definitions can't be loaded, insert the actions nevertheless. The editor then displays an
  // error in each of them.
  const definitions = useDefinitionStore().ensureDefinitions(copiedNodes, 'add').catch(reportFailure)
  const place = await findInsertionPlaceAfter(definitions, position)
  if (!place) return
  const pasted = toPastedNodes(copiedNodes, place)
  if (!insertNodes(place, pasted)) return
  const ids = pasted.map(({ id }) => id)
  flow.unfoldToNode(ids[0] ?? '')
  flow.selectNodes(ids.at(-1) ?? null, ids)
}

export async function pasteAtoms(): Promise<void> {
  const flow = useFlowStore()
  const copiedNodes = readClipboard()
  if (copiedNodes.length === 0) return void message.warning(t('flowModel.clipboardEmpty'))
  if (flow.nodes.length > 0 && !flow.activeId) return void message.warning(t('flowModel.selectToPaste'))

  const pasteAfterId = [flow.anchorId, flow.selectedAtomIds.at(-1), flow.activeId].find(
    (id) => flow.indexOfNode(id) >= 0,
  )
  await useSavingStore().delayNextSave(insertCopiedNodes(copiedNodes, flow.indexOfNode(pasteAfterId) + 1))
}
