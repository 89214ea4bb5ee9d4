import { blockMarkers } from '@/automation/flow/blocks'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { computed, shallowRef, watch } from 'vue'
import { bisect } from './row-layout'

export const INSERT_ITEM = 'insertItem'

/**
 * Determines the entries of the flow list: all rows except those in folded blocks, and the quick-insert box.
 */
export function useDisplayList() {
  const flow = useFlowStore()

  /** Index of the row below the quick-insert box. Undefined while the box is at the end of the list. */
  const insertBefore = shallowRef<number>()
  const insertPosition = computed(() => {
    const { visibleIndexes } = flow
    const index = insertBefore.value ?? Infinity
    return bisect(visibleIndexes.length, (position) => (visibleIndexes[position] ?? 0) >= index)
  })

  const ids = computed(() => {
    const { nodes } = flow
    return flow.visibleIndexes
      .map((index) => nodes[index]?.id ?? '')
      .toSpliced(insertPosition.value, 0, INSERT_ITEM)
  })

  const rowsAbove = (gap: number) => (gap > insertPosition.value ? gap - 1 : gap)

  /**
   * Returns the index in the flow at which an atom is inserted if the user drops it above the list entry
   * `gap`.
   */
  const indexAt = (gap: number) => flow.visibleIndexes[rowsAbove(gap)] ?? flow.nodes.length

  /** Returns the nesting level of an atom that is inserted above the list entry `gap`. */
  function levelAt(gap: number): number {
    const above = indexAt(gap) - 1
    const node = flow.nodes[above]
    if (!node) return 1
    const marker = blockMarkers.get(node.key)
    return flow.levelAt(above) + (marker && marker.role !== 'end' ? 1 : 0)
  }

  const rest = () => void (insertBefore.value = undefined)
  watch(() => flow.nodes.length, rest)

  return { ids, insertBefore, insertPosition, indexAt, levelAt, rest }
}
