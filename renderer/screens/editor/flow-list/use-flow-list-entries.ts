import { blockMarkers } from '@/automation/flow/blocks'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { computed, shallowRef, watch } from 'vue'
import { findFirstIndex } from './row-layout'

export const INSERT_BOX_ID = 'insertItem'

/**
 * Returns the entries of the list that displays a flow: the quick-insert box, and all rows that aren't in a
 * collapsed block.
 */
export function useFlowListEntries() {
  const flow = useFlowStore()

  /**
   * Index in the flow of the action below the quick-insert box. Undefined while the box is at the end of the
   * list.
   */
  const insertBefore = shallowRef<number>()
  const insertPosition = computed(() => {
    const { visibleIndexes } = flow
    const index = insertBefore.value ?? Infinity
    return findFirstIndex(visibleIndexes.length, (position) => (visibleIndexes[position] ?? 0) >= index)
  })

  const ids = computed(() => {
    const { nodes } = flow
    return flow.visibleIndexes
      .map((index) => nodes[index]?.id ?? '')
      .toSpliced(insertPosition.value, 0, INSERT_BOX_ID)
  })

  const rowsAbove = (position: number) => (position > insertPosition.value ? position - 1 : position)

  /**
   * Converts a position in the displayed list to an index in the flow. They differ, because the list contains
   * the quick-insert box, but no rows of collapsed blocks.
   */
  const flowIndexAt = (position: number) => flow.visibleIndexes[rowsAbove(position)] ?? flow.nodes.length

  /** Returns the nesting level of an action that is inserted at this position of the displayed list. */
  function levelAt(position: number): number {
    const above = flowIndexAt(position) - 1
    const node = flow.nodes[above]
    if (!node) return 1
    const marker = blockMarkers.get(node.key)
    return flow.levelAt(above) + (marker && marker.role !== 'end' ? 1 : 0)
  }

  const resetInsertPosition = () => void (insertBefore.value = undefined)
  watch(() => flow.nodes.length, resetInsertPosition)

  return { ids, insertBefore, insertPosition, flowIndexAt, levelAt, resetInsertPosition }
}
