import { difference } from 'es-toolkit'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { announce } from '../document/document-events'
import { useFlowStore } from '../document/flow-store'

type Row = { id: string }
type Keys = Pick<MouseEvent, 'ctrlKey' | 'shiftKey'> & { metaKey?: boolean }

function selectionWith(id: string, isSelected: boolean): string[] {
  const { selectedAtomIds, getBlockNodeIds } = useFlowStore()
  const block = getBlockNodeIds(id)
  return isSelected ? [...selectedAtomIds, ...block] : difference(selectedAtomIds, block)
}

function selectByClick({ id }: Row, { ctrlKey, metaKey, shiftKey }: Keys): void {
  const flow = useFlowStore()
  const anchor = flow.indexOfNode(flow.anchorId)
  if (shiftKey && anchor >= 0) {
    // Half a block could be copied, but not pasted as a flow that runs.
    const ends = [anchor, flow.indexOfNode(id)].flatMap((index) => flow.tree.blockAt(index))
    const range = flow.nodes.slice(Math.min(...ends), Math.max(...ends) + 1)
    flow.selectNodes(
      id,
      range.map((node) => node.id),
      false,
    )
  } else if (ctrlKey || metaKey) {
    flow.selectNodes(id, selectionWith(id, !flow.isSelected(id)))
  } else {
    flow.selectBlock(id)
  }
}

export function onFlowRowClick(keys: Keys, row: Row): void {
  const flow = useFlowStore()
  if (flow.indexOfNode(row.id) < 0) return
  if (flow.multiSelect) flow.selectNodes(row.id, selectionWith(row.id, !flow.isSelected(row.id)), false)
  else selectByClick(row, keys)
}

export function onFlowRowDoubleClick(keys: Keys, row: Row): void {
  const flow = useFlowStore()
  if (flow.indexOfNode(row.id) < 0) return
  if (flow.multiSelect) flow.selectNodes(row.id, selectionWith(row.id, true), false)
  else selectByClick(row, keys)
  announce('toggleAtomForm', true)
}

export function onFlowRowCheck(checked: boolean, { id }: Row): void {
  useFlowStore().selectNodes(null, selectionWith(id, checked), false)
}

export function selectAllNodes(): void {
  const flow = useFlowStore()
  if (flow.nodes.length === 0) return void message.error(t('arrange.noAtomsInFlow'))
  const ids = flow.nodes.map(({ id }) => id)
  flow.selectNodes(null, ids, false)
}

/** What an operation is meant for: the selection, or else the active node. */
export function getTargetNodeIds(): string[] {
  const { selectedAtomIds, activeId } = useFlowStore()
  return selectedAtomIds.length > 0 || !activeId ? selectedAtomIds : [activeId]
}
