import { delay, uniq } from 'es-toolkit'
import type { ValueItem } from '@/api/console/atoms'
import { t } from '@/foundation/i18n/i18n'
import { ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import type { SavedNode } from '../flow/flow-node'
import { changeValueItems } from '../flow/references'
import { emitPageEvent } from '../project/document/document-events'
import { useProcessStore } from '../project/document/process-store'
import { useProjectDocStore } from '../project/document/project-doc-store'
import { useSavingStore } from '../project/document/saving-store'

/**
 * The longest time in milliseconds for which a search runs without a pause. Pauses keep the page responsive.
 */
const SLICE = 8

export interface ElementUses {
  processId: string
  processName: string
  atoms: { line: number; node: SavedNode }[]
}

/**
 * Caches which elements each action uses. The objects for actions are never modified, only replaced, so the
 * cache is always valid.
 */
const searched = new WeakMap<SavedNode, readonly string[]>()

function elementIdsOf(node: SavedNode): readonly string[] {
  const known = searched.get(node)
  if (known) return known
  const ids: string[] = []
  changeValueItems(node, (piece) => {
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
 * Loads all flows and finds the elements that they use, with short pauses that keep the page responsive. The
 * results are cached, so that the caller can then search the flows without a delay. Rejects if a flow can't
 * be loaded.
 */
async function searchAllProcesses(): Promise<void> {
  await useSavingStore().readNewestVersions()
  let pauseAt = performance.now() + SLICE
  for (const node of processes().flatMap(nodesOf)) {
    if (searched.has(node)) continue
    elementIdsOf(node)
    if (performance.now() < pauseAt) continue
    await delay(0)
    pauseAt = performance.now() + SLICE
  }
}

/** Finds all actions that use an element or image, grouped by flow. */
export async function quoteManage(elementId: string): Promise<ElementUses[]> {
  await searchAllProcesses()
  return processes().flatMap((process) => {
    const atoms = nodesOf(process).flatMap((node, index) =>
      elementIdsOf(node).includes(elementId) ? { line: index + 1, node } : [],
    )
    return atoms.length > 0 ? { processId: process.resourceId, processName: process.name, atoms } : []
  })
}

/**
 * Returns the ids of all elements and images that are used in the robot. Rejects if a flow can't be read,
 * because the elements in this flow would seem to be unused.
 */
export async function elementUsedInFlow(): Promise<string[]> {
  await searchAllProcesses()
  const damaged = processes().find(({ resourceId }) => !useProjectDocStore().loadedNodesOf(resourceId))
  if (!damaged) return uniq(processes().flatMap(nodesOf).flatMap(elementIdsOf))
  const reason = t('flowModel.unreadableProcess', { name: damaged.name })
  void message.error(reason)
  throw new ReportedError(reason)
}

/**
 * Renames or deletes elements on the server, and then updates all references to these elements in the flows.
 * If a flow can't be loaded, nothing is changed, because the references in this flow couldn't be updated.
 */
function changeWithUses(
  ids: readonly string[],
  request: () => Promise<unknown>,
  change: (reference: ValueItem) => ValueItem | undefined,
): Promise<void> {
  const isStillOpen = useProcessStore().createOpenCheck()
  const isMeant = (id: string) => ids.includes(id)
  const changePiece = (piece: ValueItem) =>
    piece.type === 'element' && isMeant(String(piece.data)) ? change(piece) : piece

  async function run(): Promise<void> {
    await searchAllProcesses()
    await request()
    if (!isStillOpen()) return
    emitPageEvent('store-typed-text')
    useProjectDocStore().updateNodesAndHistory((node) =>
      elementIdsOf(node).some(isMeant) ? changeValueItems(node, changePiece) : node,
    )
  }
  return useSavingStore().delayNextSave(run())
}

export const renameElementAndReferences = (
  id: string,
  newName: string,
  request: () => Promise<unknown>,
): Promise<void> =>
  changeWithUses([id], request, (piece) => (piece.value === newName ? piece : { ...piece, value: newName }))

export const deleteElementsAndReferences = (
  ids: readonly string[],
  request: () => Promise<unknown>,
): Promise<void> => changeWithUses(ids, request, () => undefined)
