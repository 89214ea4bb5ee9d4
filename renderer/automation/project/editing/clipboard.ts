import { difference, isPlainObject, uniq } from 'es-toolkit'
import type { SavedNode } from '@/automation/flow/flow-node'
import { resultNames } from '@/automation/flow/flow-variables'
import { isSavedNodeList } from '@/automation/flow/node-forms'
import { preparePastedNodes, withFreeResults } from '@/automation/flow/pasted-nodes'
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
import { insertNodes, placeAfter, type Place } from './insertion'
import { removeAtoms } from './removal'
import { areWholeBlocks, positionsOf } from './targets'

const STORAGE_KEY = 'clipBoardData'

/** Where the clipboard's nodes were cut from, and the results that its other rows gave by then; nothing after a copy. */
let cut: { processId: string; otherResults: ReadonlySet<string> } | undefined

/**
 * Nodes that return to their process stay as they were, since its other rows still read their results. Only a name
 * that was given away meanwhile is no longer theirs.
 */
function pastedNodes(copied: readonly SavedNode[], { processId, nodes }: Place): SavedNode[] {
  const { globalNames } = useVariableStore()
  const ids = new Set(nodes.map(({ id }) => id))
  return cut?.processId === processId && !copied.some(({ id }) => ids.has(id))
    ? withFreeResults(copied, nodes, [...globalNames, ...cut.otherResults])
    : preparePastedNodes(copied, nodes, globalNames)
}

/** False, and a word to the user, when the storage has no room for them. */
function writeClipboard(type: 'copy' | 'cut', positions: readonly number[]): boolean {
  const { nodes } = useFlowStore()
  const { project, activeProcessId } = useProcessStore()
  const atoms = positions.flatMap((index) => nodes[index] ?? [])
  try {
    storage.set(STORAGE_KEY, JSON.stringify({ projectId: project.id, atoms, type }))
    const otherResults = resultNames(difference(nodes, atoms), [])
    cut = type === 'cut' ? { processId: activeProcessId, otherResults } : undefined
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
  const positions = positionsOf(ids)
  if (positions.length > 0 && writeClipboard('copy', positions)) void message.success(t('copySuccess'))
}

export function cutAtoms(ids: readonly string[]): void {
  const { tree, indexOfNode } = useFlowStore()
  const positions = positionsOf(ids)
  if (positions.length === 0 || !areWholeBlocks(positions)) return

  // They keep the order in which they were selected, unless that could mix up a block.
  const hasBlock = positions.some((index) => tree.blockAt(index)[1] !== index)
  const asSelected = uniq(ids)
    .map(indexOfNode)
    .filter((index) => index >= 0)
  if (writeClipboard('cut', hasBlock ? positions : asSelected)) removeAtoms(positions)
}

async function insertCopied(copied: readonly SavedNode[], position: number): Promise<void> {
  const flow = useFlowStore()
  // Without their definitions they are pasted all the same, as unknown atoms.
  const definitions = useDefinitionStore().ensureDefinitions(copied, 'add').catch(reportFailure)
  const place = await placeAfter(definitions, position)
  if (!place) return
  const pasted = pastedNodes(copied, place)
  if (!insertNodes(place, pasted)) return
  const ids = pasted.map(({ id }) => id)
  flow.reveal(ids[0] ?? '')
  flow.selectNodes(ids.at(-1) ?? null, ids)
}

export async function pasteAtoms(): Promise<void> {
  const flow = useFlowStore()
  const copied = readClipboard()
  if (copied.length === 0) return void message.warning(t('flowModel.clipboardEmpty'))
  if (flow.nodes.length > 0 && !flow.activeId) return void message.warning(t('flowModel.selectToPaste'))

  const pastePoint = [flow.anchorId, flow.selectedAtomIds.at(-1), flow.activeId].find(
    (id) => flow.indexOfNode(id) >= 0,
  )
  await useSavingStore().beforeNextSave(insertCopied(copied, flow.indexOfNode(pastePoint) + 1))
}
