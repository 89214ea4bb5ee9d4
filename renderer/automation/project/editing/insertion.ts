import { until } from '@vueuse/core'
import type { FormValue } from '@/api/console/atoms'
import { isGroupKey, keysOfBlock } from '@/automation/flow/blocks'
import { applyDynamics } from '@/automation/flow/dynamics'
import type { SavedNode } from '@/automation/flow/flow-node'
import { FlowTree, isContinuous } from '@/automation/flow/flow-tree'
import { nearestVariableOf, resultNames } from '@/automation/flow/flow-variables'
import { nextGroupName } from '@/automation/flow/names'
import { createFlowNode, type InsertionPoint } from '@/automation/flow/node-creation'
import { toSavedNode } from '@/automation/flow/node-forms'
import { recordAtomUsage } from '@/automation/flow/recent-atoms'
import { t } from '@/foundation/i18n/i18n'
import { ToldError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { useAtomMetaStore } from '../document/atom-meta-store'
import type { WantedAtom } from '../document/definition-requests'
import { useDefinitionStore } from '../document/definition-store'
import { announce } from '../document/document-events'
import { useFlowStore } from '../document/flow-store'
import { useProcessStore } from '../document/process-store'
import { useProjectDocStore } from '../document/project-doc-store'
import { useSavingStore } from '../document/saving-store'
import { useVariableStore } from '../document/variable-store'
import { areWholeBlocks } from './targets'

/** Longer flows are saved whole, but the user is warned. */
const MAX_FLOW_NODES = 2000

/** One undo step that makes a process longer. */
export function growFlow(nodes: readonly SavedNode[], processId = useProcessStore().activeProcessId): void {
  const doc = useProjectDocStore()
  if (doc.getProcessNodes(processId).length <= MAX_FLOW_NODES && nodes.length > MAX_FLOW_NODES) {
    void message.warning(t('flowModel.tooManyNodes', { max: MAX_FLOW_NODES }))
  }
  doc.setNodes(nodes, processId)
}

/** Waits for something, and for the process to arrive; false when the user has gone to another process meanwhile. */
export async function staysInFlow(awaited: Promise<unknown>): Promise<boolean> {
  const process = useProcessStore()
  const { activeProcessId } = process
  const isStillOpen = process.stillOpen()
  await awaited
  if (process.activeProcess?.isLoading) await until(() => process.activeProcess?.isLoading).not.toBeTruthy()
  return isStillOpen() && process.activeProcessId === activeProcessId && Boolean(useFlowStore().loadedNodes)
}

export interface Place {
  processId: string
  nodes: readonly SavedNode[]
  position: number
}

/**
 * Waits for something, and answers where a position of the shown process is by then: edits may have moved it, and
 * another process may be shown. Nothing once its process has gone.
 */
export async function placeAfter(awaited: Promise<unknown>, position: number): Promise<Place | undefined> {
  const process = useProcessStore()
  const { activeProcessId: processId } = process
  const isStillOpen = process.stillOpen()
  const below = useFlowStore().nodes[position]?.id
  await awaited
  const isLoading = () => process.findItem(processId)?.isLoading
  if (isLoading()) await until(isLoading).not.toBeTruthy()
  const nodes = useProjectDocStore().loadedNodesOf(processId)
  if (!isStillOpen() || !process.isReady(processId) || !nodes) return undefined
  const index = below ? nodes.findIndex(({ id }) => id === below) : nodes.length
  return { processId, nodes, position: index < 0 ? Math.min(position, nodes.length) : index }
}

/** One undo step. Answers whether the user sees it. */
export function insertNodes({ processId, nodes, position }: Place, added: readonly SavedNode[]): boolean {
  growFlow(nodes.toSpliced(position, 0, ...added), processId)
  return processId === useProcessStore().activeProcessId
}

/** Nothing, and a word to the user, when a definition is missing. */
function createFlowNodes(
  atoms: readonly WantedAtom[],
  { nodes, position }: Omit<Place, 'processId'>,
): SavedNode[] | undefined {
  const { definitionOf } = useDefinitionStore()
  const definitions = atoms.flatMap((atom) => definitionOf(atom) ?? [])
  if (definitions.length < atoms.length) {
    void message.error(t('arrange.atomNotFound'))
    return undefined
  }
  const hasResults = definitions.some(({ outputList }) => outputList?.length)
  const point: InsertionPoint = {
    common: useAtomMetaStore().commonAdvancedParameter,
    names: hasResults ? resultNames(nodes, useVariableStore().globalNames) : new Set(),
    nearestVariableOf: (type) => nearestVariableOf(type, nodes.slice(0, position), definitionOf),
  }
  const groupName = { alias: nextGroupName(nodes) }
  return definitions.map((definition) =>
    toSavedNode({
      ...applyDynamics(createFlowNode(definition, point)),
      ...(isGroupKey(definition.key) && groupName),
    }),
  )
}

interface FilledAtom {
  key: string
  values?: Record<string, FormValue | undefined>
}

const atomsOfBlock = (key: string) =>
  (key === 'Code.Catch' ? [key] : keysOfBlock(key)).map((part) => ({ key: part }))

function noteUse({ key }: SavedNode): void {
  const entry = useAtomMetaStore().atomicTreeDataFlat.find((atom) => atom.key === key)
  if (entry) recordAtomUsage(entry)
}

export function showInserted(first: SavedNode, ids: readonly string[]): void {
  const flow = useFlowStore()
  flow.reveal(first.id)
  flow.selectNodes(first.id, ids)
  noteUse(first)
  announce('toggleAtomForm', true)
}

export function afterActiveRow(): number {
  const flow = useFlowStore()
  return flow.indexOfNode(flow.activeId) + 1 || flow.nodes.length
}

/** What the next insertion into each process waits for: the last one, so that all come in the order of asking. */
const lastInto = new Map<string, Promise<unknown>>()

/**
 * Inserts what is created once the definitions of the atoms have arrived, and answers it. A save waits for that.
 * Without a position, it goes below the active row.
 */
function insertCreated(
  atoms: readonly WantedAtom[],
  position: number | undefined,
  create: (place: Place) => SavedNode[] | undefined,
): Promise<SavedNode[] | undefined> {
  const flow = useFlowStore()
  const { activeId: formerId } = flow
  const { activeProcessId } = useProcessStore()
  const earlier = lastInto.get(activeProcessId)

  async function findPlace(): Promise<Place | undefined> {
    const definitions = useDefinitionStore().ensureDefinitions(atoms, 'add')
    const place = await placeAfter(Promise.all([definitions, earlier]), position ?? afterActiveRow())
    if (!place || position !== undefined) return place
    // What has come below the same row meanwhile has made its own first row the active one.
    const indexOf = (id?: string) => place.nodes.findIndex((node) => node.id === id)
    const active = indexOf(flow.activeId)
    return indexOf(formerId) < active && active < place.position ? { ...place, position: active + 1 } : place
  }

  async function insert(): Promise<SavedNode[] | undefined> {
    const place = await findPlace()
    const inserted = place && create(place)
    const [first] = inserted ?? []
    if (!place || !inserted || !first) return undefined
    const ids = inserted.map(({ id }) => id)
    if (insertNodes(place, inserted)) showInserted(first, ids)
    return inserted
  }

  const inserted = insert()
  lastInto.set(
    activeProcessId,
    Promise.allSettled([earlier, inserted]).then(() => undefined),
  )
  return useSavingStore().beforeNextSave(inserted)
}

/** Inserts an atom with the markers of its block. */
export function insertAtom(
  key: string,
  position?: number,
  details?: Partial<Pick<SavedNode, 'alias' | 'pendingConfirm'>>,
): Promise<SavedNode[] | undefined> {
  const atoms = atomsOfBlock(key)
  return insertCreated(atoms, position, (place) =>
    createFlowNodes(atoms, place)?.map((node) => ({ ...node, ...details })),
  )
}

/** For a table that is being scraped. In an older flow than is stored by now, the atom would give way with it. */
export function insertDataBatchAtom(): Promise<SavedNode[] | undefined> {
  const { activeProcessId } = useProcessStore()
  const newest = useSavingStore().findNewer()
  lastInto.set(activeProcessId, Promise.allSettled([lastInto.get(activeProcessId), newest]))
  return insertAtom('BrowserElement.data_batch')
}

/**
 * Inserts atoms with their values as a group, all in one undo step. One without a definition is left out, and told.
 * Rejects when nothing was inserted.
 */
export async function insertGroup(filled: readonly FilledAtom[]): Promise<void> {
  const { definitionOf, withFormValues } = useDefinitionStore()
  const markers = atomsOfBlock('Code.Group')
  const inserted = await insertCreated([...markers, ...filled], undefined, (place) => {
    const known = filled.filter(definitionOf)
    if (known.length < filled.length) void message.error(t('arrange.atomNotFound'))
    if (known.length === 0) return undefined
    const atoms: FilledAtom[] = markers.toSpliced(1, 0, ...known)
    return createFlowNodes(atoms, place)?.map((node, index) =>
      withFormValues(node, atoms[index]?.values ?? {}),
    )
  })
  if (!inserted) throw new ToldError(t('arrange.atomNotFound'))
  inserted.forEach(noteUse)
}

/** The rows are looked for once the definitions have arrived, in their own process, whatever is shown by then. */
export async function groupAtoms(ids: readonly string[]): Promise<void> {
  const flow = useFlowStore()
  const atoms = atomsOfBlock('Code.Group')
  const [one = '', other] = ids
  const areGroupMarkers = ids.length === 2 && one.startsWith('group_') && flow.getPartnerId(one) === other
  const meant = new Set(areGroupMarkers ? flow.getBlockNodeIds(one) : ids)

  async function group(): Promise<void> {
    const place = await placeAfter(useDefinitionStore().ensureDefinitions(atoms), 0)
    if (!place) return
    const { processId, nodes } = place
    const positions = nodes.flatMap(({ id }, index) => (meant.has(id) ? index : []))
    const [first] = positions
    if (first === undefined) return
    if (!isContinuous(positions)) return void message.error(t('arrange.nodesNotContinuous'))
    if (!areWholeBlocks(positions, new FlowTree(nodes))) return

    const [start, end] = createFlowNodes(atoms, { nodes, position: first }) ?? []
    if (!start || !end) return
    const grouped = [start, ...nodes.slice(first, first + positions.length), end]
    growFlow(nodes.toSpliced(first, positions.length, ...grouped), processId)
    if (processId !== useProcessStore().activeProcessId) return
    showInserted(
      start,
      grouped.map(({ id }) => id),
    )
  }
  await useSavingStore().beforeNextSave(group())
}
