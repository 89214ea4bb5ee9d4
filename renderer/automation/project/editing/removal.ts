import { isGroupAction } from '@/automation/flow/blocks'
import { t } from '@/foundation/i18n/i18n'
import { confirm } from '@/foundation/page/global-modal'
import { emitPageEvent } from '../document/document-events'
import { useFlowStore } from '../document/flow-store'
import { useProjectDocStore } from '../document/project-doc-store'
import { isFlowStillActiveAfter } from './insertion'
import { checkBlocksAreComplete, getNodePositions } from './node-positions'

/** If the user deletes all actions of a flow with more rows than this, a dialog asks for confirmation. */
const MAX_ROWS_WITHOUT_CONFIRMATION = 50

async function confirmClearFlow(): Promise<void> {
  const answer = confirm({
    title: t('presentation'),
    content: t('confirmClearAll'),
    okText: t('confirm'),
    cancelText: t('cancel'),
  })
  if (!(await isFlowStillActiveAfter(answer)) || !(await answer)) return
  useProjectDocStore().clear()
  emitPageEvent('toggleAtomForm', false)
}

function removeRows(positions: readonly number[]): void {
  const flow = useFlowStore()
  const [first] = positions
  if (first === undefined) return
  const removed = new Set(positions)
  useProjectDocStore().setNodes(flow.nodes.filter((_, index) => !removed.has(index)))
  flow.activate((flow.nodes[first] ?? flow.nodes.at(-1))?.id)
}

/**
 * Deletes the actions at the given positions of the active flow. The positions must contain only complete
 * blocks, such as an If together with its End If.
 */
export function deleteFlowRows(positions: readonly number[]): void {
  const { length } = useFlowStore().nodes
  if (positions.length === length && length > MAX_ROWS_WITHOUT_CONFIRMATION) void confirmClearFlow()
  else removeRows(positions)
}

export function deleteAtoms(ids: readonly string[]): void {
  const positions = getNodePositions(ids)
  if (!checkBlocksAreComplete(positions)) return
  deleteFlowRows(positions)
  if (useFlowStore().nodes.length === 0) emitPageEvent('toggleAtomForm', false)
}

/**
 * Removes groups from the active flow, but keeps the actions inside them. `ids` contains the ids of the rows
 * that start or end the groups.
 */
export function ungroupAtoms(ids: readonly string[]): void {
  const flow = useFlowStore()
  const markers = ids.filter((id) => isGroupAction(flow.nodes[flow.indexOfNode(id)]?.key ?? ''))
  removeRows(getNodePositions(markers.flatMap((id) => [id, flow.getPartnerId(id) ?? id])))
}
