import { until } from '@vueuse/core'
import type { FormValue } from '@/api/console/atoms'
import { isGroupKey, keysOfBlock } from '@/automation/flow/blocks'
import { applyDynamics } from '@/automation/flow/dynamics'
import type { SavedNode } from '@/automation/flow/flow-node'
import { isContinuous } from '@/automation/flow/flow-tree'
import { nearestVariableOf, resultNames } from '@/automation/flow/flow-variables'
import { nextGroupName } from '@/automation/flow/names'
import { createFlowNode, type InsertionPoint } from '@/automation/flow/node-creation'
import { toSavedNode } from '@/automation/flow/node-forms'
import { recordAtomUsage } from '@/automation/flow/recent-atoms'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useAtomMetaStore } from '../document/atom-meta-store'
import type { WantedAtom } from '../document/definition-requests'
import { useDefinitionStore } from '../document/definition-store'
import { announce } from '../document/document-events'
import { useFlowStore } from '../document/flow-store'
import { useProcessStore } from '../document/process-store'
import { useProjectDocStore } from '../document/project-doc-store'
import { useVariableStore } from '../document/variable-store'
import { areWholeBlocks, positionsOf } from './targets'

/** Longer flows are saved whole, but the user is warned. */
const MAX_FLOW_NODES = 2000

/** One undo step that makes the active process longer. */
export function growFlow(nodes: readonly SavedNode[]): void {
  if (useFlowStore().nodes.length <= MAX_FLOW_NODES && nodes.length > MAX_FLOW_NODES) {
    void message.warning(t('flowModel.tooManyNodes', { max: MAX_FLOW_NODES }))
  }
  useProjectDocStore().setNodes(nodes)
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

/** Answers where a position is by now, after the edits that were made in the meantime. */
export function trackPosition(position: number): () => number {
  const flow = useFlowStore()
  const above = flow.nodes[position - 1]?.id
  return () => flow.indexOfNode(above) + 1 || Math.min(position, flow.nodes.length)
}

/** Nothing, and a word to the user, when a definition is missing. */
function createFlowNodes(atoms: readonly WantedAtom[], position: number): SavedNode[] | undefined {
  const { definitionOf } = useDefinitionStore()
  const { nodes } = useFlowStore()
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

export function showInserted(first: SavedNode, ids: readonly string[]): void {
  const flow = useFlowStore()
  flow.reveal(first.id)
  flow.selectNodes(first.id, ids)
  const entry = useAtomMetaStore().atomicTreeDataFlat.find(({ key }) => key === first.key)
  if (entry) recordAtomUsage(entry)
  announce('toggleAtomForm', true)
}

export function afterActiveRow(): number {
  const flow = useFlowStore()
  return flow.indexOfNode(flow.activeId) + 1 || flow.nodes.length
}

/** Inserts an atom with the markers of its block, and answers the new nodes. */
export async function insertAtom(
  key: string,
  position = afterActiveRow(),
  details?: Partial<Pick<SavedNode, 'alias' | 'pendingConfirm'>>,
): Promise<SavedNode[] | undefined> {
  const atoms = atomsOfBlock(key)
  const currentPosition = trackPosition(position)
  if (!(await staysInFlow(useDefinitionStore().ensureDefinitions(atoms, 'add')))) return undefined

  const inserted = createFlowNodes(atoms, currentPosition())?.map((node) => ({ ...node, ...details }))
  if (!inserted?.[0]) return undefined
  growFlow(useFlowStore().nodes.toSpliced(currentPosition(), 0, ...inserted))
  showInserted(
    inserted[0],
    inserted.map(({ id }) => id),
  )
  return inserted
}

export const insertDataBatchAtom = () => insertAtom('BrowserElement.data_batch')

/** Inserts atoms with their values as a group, all in one undo step. One without a definition is left out, and told. */
export async function insertGroup(filled: readonly FilledAtom[]): Promise<void> {
  const { ensureDefinitions, definitionOf, withFormValues } = useDefinitionStore()
  const currentPosition = trackPosition(afterActiveRow())
  const markers = atomsOfBlock('Code.Group')
  if (!(await staysInFlow(ensureDefinitions([...markers, ...filled])))) return

  const known = filled.filter(definitionOf)
  if (known.length < filled.length) void message.error(t('arrange.atomNotFound'))
  if (known.length === 0) return
  const atoms: FilledAtom[] = markers.toSpliced(1, 0, ...known)
  const inserted = createFlowNodes(atoms, currentPosition())?.map((node, index) =>
    withFormValues(node, atoms[index]?.values ?? {}),
  )
  if (!inserted?.[0]) return
  growFlow(useFlowStore().nodes.toSpliced(currentPosition(), 0, ...inserted))
  showInserted(
    inserted[0],
    inserted.map(({ id }) => id),
  )
}

export async function groupAtoms(ids: readonly string[]): Promise<void> {
  const flow = useFlowStore()
  const atoms = atomsOfBlock('Code.Group')
  if (!(await staysInFlow(useDefinitionStore().ensureDefinitions(atoms)))) return

  const [one = '', other] = ids
  const areGroupMarkers = ids.length === 2 && one.startsWith('group_') && flow.getPartnerId(one) === other
  const positions = positionsOf(areGroupMarkers ? flow.getBlockNodeIds(one) : ids)
  const [first] = positions
  if (first === undefined) return
  if (!isContinuous(positions)) return void message.error(t('arrange.nodesNotContinuous'))
  if (!areWholeBlocks(positions)) return

  const [start, end] = createFlowNodes(atoms, first) ?? []
  if (!start || !end) return
  growFlow(flow.nodes.toSpliced(first + positions.length, 0, end).toSpliced(first, 0, start))
  showInserted(
    start,
    flow.nodes.slice(first, first + positions.length + 2).map(({ id }) => id),
  )
}
