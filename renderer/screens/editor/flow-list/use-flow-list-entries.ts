import { blockMarkers } from '@/automation/flow/blocks'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { computed, shallowRef, watch } from 'vue'
import { findFirstIndex } from './row-layout'

export const INSERT_BOX_ID = 'insertItem'

/**
 * Determines the entries of the flow list: all rows except those in folded blocks, and the quick-insert box.
 */
export function useFlowListEntries() {
  const flow = useFlowStore()

  /** Index of the row below the quick-insert box. Undefined while the box is at the end of the list. */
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

  const rowsAbove = (gap: number) => (gap > insertPosition.value ? gap - 1 : gap)

  /**
   * Returns the index in the flow at which an atom is inserted if the user drops it above the list entry
   * `gap`.
   */
  const flowIndexAt = (gap: number) => flow.visibleIndexes[rowsAbove(gap)] ?? flow.nodes.length

  /** Returns the nesting level of an atom that is inserted above the list entry `gap`. */
  function levelAt(gap: number): number {
    const above = flowIndexAt(gap) - 1
    const node = flow.nodes[above]
    if (!node) return 1
    const marker = blockMarkers.get(node.key)
    return flow.levelAt(above) + (marker && marker.role !== 'end' ? 1 : 0)
  }

  const resetInsertPosition = () => void (insertBefore.value = undefined)
  watch(() => flow.nodes.length, resetInsertPosition)

  return { ids, insertBefore, insertPosition, flowIndexAt, levelAt, resetInsertPosition }
}
