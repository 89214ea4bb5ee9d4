import { difference } from 'es-toolkit'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { emitPageEvent } from '../document/document-events'
import { useFlowStore } from '../document/flow-store'

type Row = { id: string }
type ModifierKeys = Pick<MouseEvent, 'ctrlKey' | 'shiftKey'> & { metaKey?: boolean }

function changeSelection(id: string, isSelected: boolean): string[] {
  const { selectedAtomIds, getBlockNodeIds } = useFlowStore()
  const block = getBlockNodeIds(id)
  return isSelected ? [...selectedAtomIds, ...block] : difference(selectedAtomIds, block)
}

function selectByClick({ id }: Row, { ctrlKey, metaKey, shiftKey }: ModifierKeys): void {
  const flow = useFlowStore()
  const anchor = flow.indexOfNode(flow.anchorId)
  if (shiftKey && anchor >= 0) {
    // If the range begins or ends with the start or end of a block, such as an If, select this whole block,
    // because a part of a block can't be deleted or run.
    const blockEnds = [anchor, flow.indexOfNode(id)].flatMap((index) => flow.tree.blockAt(index))
    const range = flow.nodes.slice(Math.min(...blockEnds), Math.max(...blockEnds) + 1)
    flow.selectNodes(
      id,
      range.map((node) => node.id),
      false,
    )
  } else if (ctrlKey || metaKey) {
    flow.selectNodes(id, changeSelection(id, !flow.isSelected(id)))
  } else {
    flow.selectBlock(id)
  }
}

export function onFlowRowClick(keys: ModifierKeys, row: Row): void {
  const flow = useFlowStore()
  if (flow.indexOfNode(row.id) < 0) return
  if (flow.multiSelect) flow.selectNodes(row.id, changeSelection(row.id, !flow.isSelected(row.id)), false)
  else selectByClick(row, keys)
}

export function onFlowRowDoubleClick(keys: ModifierKeys, row: Row): void {
  const flow = useFlowStore()
  if (flow.indexOfNode(row.id) < 0) return
  if (flow.multiSelect) flow.selectNodes(row.id, changeSelection(row.id, true), false)
  else selectByClick(row, keys)
  emitPageEvent('toggleAtomForm', true)
}

export function onFlowRowCheck(checked: boolean, { id }: Row): void {
  useFlowStore().selectNodes(null, changeSelection(id, checked), false)
}

export function selectAllNodes(): void {
  const flow = useFlowStore()
  if (flow.nodes.length === 0) return void message.error(t('arrange.noAtomsInFlow'))
  const ids = flow.nodes.map(({ id }) => id)
  flow.selectNodes(null, ids, false)
}

/**
 * Returns the ids of the actions to which a command such as Copy applies: the selected actions, or the active
 * action if none is selected.
 */
export function getTargetNodeIds(): string[] {
  const { selectedAtomIds, activeId } = useFlowStore()
  return selectedAtomIds.length > 0 || !activeId ? selectedAtomIds : [activeId]
}
