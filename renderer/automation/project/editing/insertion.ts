import { until } from '@vueuse/core'
import type { FormValue } from '@/api/console/atoms'
import { isGroupAction, getKeysOfInsertedActions } from '@/automation/flow/blocks'
import { evaluateParameterExpressions } from '@/automation/flow/dynamics'
import type { SavedNode } from '@/automation/flow/flow-node'
import { FlowTree, isContinuous } from '@/automation/flow/flow-tree'
import { findNearestVariable, collectVariableNames } from '@/automation/flow/flow-variables'
import { nextGroupName } from '@/automation/flow/names'
import { createFlowNode, type InsertionPoint } from '@/automation/flow/node-creation'
import { toSavedNode } from '@/automation/flow/node-forms'
import { recordAtomUsage } from '@/automation/flow/recent-atoms'
import { t } from '@/foundation/i18n/i18n'
import { ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { useAtomMetaStore } from '../document/atom-meta-store'
import type { AtomVersion } from '../document/definition-requests'
import { useDefinitionStore } from '../document/definition-store'
import { emitPageEvent } from '../document/document-events'
import { useFlowStore } from '../document/flow-store'
import { useProcessStore } from '../document/process-store'
import { useProjectDocStore } from '../document/project-doc-store'
import { useSavingStore } from '../document/saving-store'
import { useVariableStore } from '../document/variable-store'
import { checkBlocksAreComplete } from './node-positions'

/** If a flow gets longer than this, the user sees a warning. The flow can still be edited and saved. */
const MAX_FLOW_NODES = 2000

/**
 * Replaces all actions of a flow after new ones were added, as one undo step. Shows a warning if the flow
 * gets too long.
 */
export function replaceNodesAndWarnIfTooMany(
  allNodes: readonly SavedNode[],
  processId = useProcessStore().activeProcessId,
): void {
  const doc = useProjectDocStore()
  if (doc.getProcessNodes(processId).length <= MAX_FLOW_NODES && allNodes.length > MAX_FLOW_NODES) {
    void message.warning(t('flowModel.tooManyNodes', { max: MAX_FLOW_NODES }))
  }
  doc.setNodes(allNodes, processId)
}

/**
 * Waits for a promise, and until the active flow is loaded. Resolves to false if the user has opened another
 * flow or closed the robot while waiting.
 */
export async function isFlowStillActiveAfter(promise: Promise<unknown>): Promise<boolean> {
  const process = useProcessStore()
  const { activeProcessId } = process
  const isStillOpen = process.createOpenCheck()
  await promise
  if (process.activeProcess?.isLoading) await until(() => process.activeProcess?.isLoading).not.toBeTruthy()
  return isStillOpen() && process.activeProcessId === activeProcessId && Boolean(useFlowStore().loadedNodes)
}

export interface InsertionPlace {
  processId: string
  nodes: readonly SavedNode[]
  position: number
}

/**
 * Waits for a promise, and then returns where to insert new actions. `position` refers to the flow that is
 * active when this function is called. If the user edits this flow while waiting, the position is adjusted.
 * Resolves to undefined if the flow was deleted or the robot was closed.
 */
export async function findInsertionPlaceAfter(
  promise: Promise<unknown>,
  position: number,
): Promise<InsertionPlace | undefined> {
  const process = useProcessStore()
  const { activeProcessId: processId } = process
  const isStillOpen = process.createOpenCheck()
  const nextNodeId = useFlowStore().nodes[position]?.id
  await promise
  const isLoading = () => process.findItem(processId)?.isLoading
  if (isLoading()) await until(isLoading).not.toBeTruthy()
  const nodes = useProjectDocStore().loadedNodesOf(processId)
  if (!isStillOpen() || !process.isReady(processId) || !nodes) return undefined
  const index = nextNodeId ? nodes.findIndex(({ id }) => id === nextNodeId) : nodes.length
  return { processId, nodes, position: index < 0 ? Math.min(position, nodes.length) : index }
}

/**
 * Inserts actions into a flow, as one undo step. Returns whether this flow is active, so that the user can
 * see the new actions.
 */
export function insertNodes(
  { processId, nodes, position }: InsertionPlace,
  newNodes: readonly SavedNode[],
): boolean {
  replaceNodesAndWarnIfTooMany(nodes.toSpliced(position, 0, ...newNodes), processId)
  return processId === useProcessStore().activeProcessId
}

/**
 * Creates new actions of the given kinds. If a definition is missing, shows an error message and returns
 * undefined.
 */
function createFlowNodes(
  atoms: readonly AtomVersion[],
  { nodes, position }: Omit<InsertionPlace, 'processId'>,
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
    names: hasResults ? collectVariableNames(nodes, useVariableStore().globalNames) : new Set(),
    nearestVariableOf: (type) => findNearestVariable(type, nodes.slice(0, position), definitionOf),
  }
  const groupName = { alias: nextGroupName(nodes) }
  return definitions.map((definition) =>
    toSavedNode({
      ...evaluateParameterExpressions(createFlowNode(definition, point)),
      ...(isGroupAction(definition.key) && groupName),
    }),
  )
}

interface FilledAtom {
  key: string
  values?: Record<string, FormValue | undefined>
}

const atomsOfBlock = (key: string) =>
  (key === 'Code.Catch' ? [key] : getKeysOfInsertedActions(key)).map((part) => ({ key: part }))

function recordUse({ key }: SavedNode): void {
  const entry = useAtomMetaStore().atomicTreeDataFlat.find((atom) => atom.key === key)
  if (entry) recordAtomUsage(entry)
}

export function selectInsertedNodes(nodeToActivate: SavedNode, nodeIds: readonly string[]): void {
  const flow = useFlowStore()
  flow.unfoldToNode(nodeToActivate.id)
  flow.selectNodes(nodeToActivate.id, nodeIds)
  recordUse(nodeToActivate)
  emitPageEvent('toggleAtomForm', true)
}

export function getPositionBelowActiveRow(): number {
  const flow = useFlowStore()
  return flow.indexOfNode(flow.activeId) + 1 || flow.nodes.length
}

/**
 * The last insertion into each flow, by the id of the flow. The next insertion waits for this promise, so
 * that the actions are inserted in the right order.
 */
const lastInsertions = new Map<string, Promise<unknown>>()

/**
 * Loads the definitions of the given actions, and then inserts the actions that `create` returns. If
 * `position` is undefined, they are inserted below the active action. Resolves to the inserted actions.
 */
function insertCreated(
  atoms: readonly AtomVersion[],
  position: number | undefined,
  create: (place: InsertionPlace) => SavedNode[] | undefined,
): Promise<SavedNode[] | undefined> {
  const flow = useFlowStore()
  const { activeId: formerId } = flow
  const { activeProcessId } = useProcessStore()
  const earlierInsertion = lastInsertions.get(activeProcessId)

  async function findPlace(): Promise<InsertionPlace | undefined> {
    const definitions = useDefinitionStore().ensureDefinitions(atoms, 'add')
    const place = await findInsertionPlaceAfter(
      Promise.all([definitions, earlierInsertion]),
      position ?? getPositionBelowActiveRow(),
    )
    if (!place || position !== undefined) return place
    // While this insertion was waiting, an earlier one may have added a block at the same position, such as
    // If … End If. Insert the new actions inside this block, below its first action.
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
    if (insertNodes(place, inserted)) selectInsertedNodes(first, ids)
    return inserted
  }

  const inserted = insert()
  lastInsertions.set(
    activeProcessId,
    Promise.allSettled([earlierInsertion, inserted]).then(() => undefined),
  )
  return useSavingStore().delayNextSave(inserted)
}

/**
 * Inserts an action of the kind `key` into the active flow. If the action starts a block, the end of the
 * block is inserted as well.
 */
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

/**
 * Inserts an action for data scraping, which reads a table from a web page. First loads the newest version of
 * the flow, in case it was changed on another computer. If this version arrived later, it would replace the
 * flow together with the new action.
 */
export function insertDataBatchAtom(): Promise<SavedNode[] | undefined> {
  const { activeProcessId } = useProcessStore()
  const newest = useSavingStore().checkForNewerVersions()
  lastInsertions.set(activeProcessId, Promise.allSettled([lastInsertions.get(activeProcessId), newest]))
  return insertAtom('BrowserElement.data_batch')
}

/**
 * Inserts a group that contains the given actions, as one undo step. Actions without a definition are left
 * out, and the user sees an error message. Rejects if nothing was inserted.
 */
export async function insertAtomsAsGroup(atomsWithValues: readonly FilledAtom[]): Promise<void> {
  const { definitionOf, withFormValues } = useDefinitionStore()
  const markers = atomsOfBlock('Code.Group')
  const inserted = await insertCreated([...markers, ...atomsWithValues], undefined, (place) => {
    const knownAtoms = atomsWithValues.filter(definitionOf)
    if (knownAtoms.length < atomsWithValues.length) void message.error(t('arrange.atomNotFound'))
    if (knownAtoms.length === 0) return undefined
    const atoms: FilledAtom[] = markers.toSpliced(1, 0, ...knownAtoms)
    return createFlowNodes(atoms, place)?.map((node, index) =>
      withFormValues(node, atoms[index]?.values ?? {}),
    )
  })
  if (!inserted) throw new ReportedError(t('arrange.atomNotFound'))
  inserted.forEach(recordUse)
}

/**
 * Puts actions of the active flow into a group. While the definition of the group is being loaded, the user
 * may edit the flow. So the positions of the actions are determined after that.
 */
export async function groupAtoms(ids: readonly string[]): Promise<void> {
  const flow = useFlowStore()
  const atoms = atomsOfBlock('Code.Group')
  const [firstId = '', secondId] = ids
  const areGroupMarkers =
    ids.length === 2 && firstId.startsWith('group_') && flow.getPartnerId(firstId) === secondId
  const groupedIds = new Set(areGroupMarkers ? flow.getBlockNodeIds(firstId) : ids)

  async function group(): Promise<void> {
    const place = await findInsertionPlaceAfter(useDefinitionStore().ensureDefinitions(atoms), 0)
    if (!place) return
    const { processId, nodes } = place
    const positions = nodes.flatMap(({ id }, index) => (groupedIds.has(id) ? index : []))
    const [first] = positions
    if (first === undefined) return
    if (!isContinuous(positions)) return void message.error(t('arrange.nodesNotContinuous'))
    if (!checkBlocksAreComplete(positions, new FlowTree(nodes))) return

    const [start, end] = createFlowNodes(atoms, { nodes, position: first }) ?? []
    if (!start || !end) return
    const grouped = [start, ...nodes.slice(first, first + positions.length), end]
    replaceNodesAndWarnIfTooMany(nodes.toSpliced(first, positions.length, ...grouped), processId)
    if (processId !== useProcessStore().activeProcessId) return
    selectInsertedNodes(
      start,
      grouped.map(({ id }) => id),
    )
  }
  await useSavingStore().delayNextSave(group())
}
