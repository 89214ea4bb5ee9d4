import { delay, uniq } from 'es-toolkit'
import type { ValueItem } from '@/api/console/atoms'
import { t } from '@/foundation/i18n/i18n'
import { ToldError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import type { SavedNode } from '../flow/flow-node'
import { rewritePieces } from '../flow/references'
import { announce } from '../project/document/document-events'
import { useProcessStore } from '../project/document/process-store'
import { useProjectDocStore } from '../project/document/project-doc-store'
import { useSavingStore } from '../project/document/saving-store'

/** How long a search keeps the page to itself, in milliseconds. */
const SLICE = 8

export interface ElementUses {
  processId: string
  processName: string
  atoms: { line: number; node: SavedNode }[]
}

/** Nodes are replaced and never changed, so each is searched once. */
const searched = new WeakMap<SavedNode, readonly string[]>()

function elementIdsOf(node: SavedNode): readonly string[] {
  const known = searched.get(node)
  if (known) return known
  const ids: string[] = []
  rewritePieces(node, (piece) => {
    if (piece.type === 'element' && piece.data) ids.push(String(piece.data))
    return piece
  })
  searched.set(node, ids)
  return ids
}

const processes = () =>
  useProcessStore().processList.filter(({ resourceCategory }) => resourceCategory === 'process')

const nodesOf = ({ resourceId }: { resourceId: string }) => useProjectDocStore().getProcessNodes(resourceId)

/**
 * Fetches every process and searches it in slices. What follows reads the flows as they are by then, at the
 * cost of the few nodes that were edited meanwhile. Rejects when a process can't be fetched.
 */
async function searchAllProcesses(): Promise<void> {
  await useSavingStore().catchUp()
  let pauseAt = performance.now() + SLICE
  for (const node of processes().flatMap(nodesOf)) {
    if (searched.has(node)) continue
    elementIdsOf(node)
    if (performance.now() < pauseAt) continue
    await delay(0)
    pauseAt = performance.now() + SLICE
  }
}

/** Where an element or image is used, process by process. */
export async function quoteManage(elementId: string): Promise<ElementUses[]> {
  await searchAllProcesses()
  return processes().flatMap((process) => {
    const atoms = nodesOf(process).flatMap((node, index) =>
      elementIdsOf(node).includes(elementId) ? { line: index + 1, node } : [],
    )
    return atoms.length > 0 ? { processId: process.resourceId, processName: process.name, atoms } : []
  })
}

/** The ids that any process uses. Rejects when one can't be read: what it uses would pass as unused. */
export async function elementUsedInFlow(): Promise<string[]> {
  await searchAllProcesses()
  const damaged = processes().find(({ resourceId }) => !useProjectDocStore().loadedNodesOf(resourceId))
  if (!damaged) return uniq(processes().flatMap(nodesOf).flatMap(elementIdsOf))
  const reason = t('flowModel.unreadableProcess', { name: damaged.name })
  void message.error(reason)
  throw new ToldError(reason)
}

/** Sends a change of elements, and makes their references follow. Nothing is sent unless they can. */
function changeWithUses(
  ids: readonly string[],
  send: () => Promise<unknown>,
  change: (reference: ValueItem) => ValueItem | undefined,
): Promise<void> {
  const isStillOpen = useProcessStore().stillOpen()
  const isMeant = (id: string) => ids.includes(id)
  const changePiece = (piece: ValueItem) =>
    piece.type === 'element' && isMeant(String(piece.data)) ? change(piece) : piece

  async function run(): Promise<void> {
    await searchAllProcesses()
    await send()
    if (!isStillOpen()) return
    announce('hand-over-typing')
    useProjectDocStore().rewriteNodes((node) =>
      elementIdsOf(node).some(isMeant) ? rewritePieces(node, changePiece) : node,
    )
  }
  return useSavingStore().beforeNextSave(run())
}

export const renameWithUses = (id: string, name: string, send: () => Promise<unknown>) =>
  changeWithUses([id], send, (piece) => (piece.value === name ? piece : { ...piece, value: name }))

export const deleteWithUses = (ids: readonly string[], send: () => Promise<unknown>) =>
  changeWithUses(ids, send, () => undefined)
