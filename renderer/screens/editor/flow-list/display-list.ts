import { blockMarkers } from '@/automation/flow/blocks'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { computed, shallowRef, watch } from 'vue'
import { bisect } from './row-layout'

export const INSERT_ITEM = 'insertItem'

/** What the list shows: the rows that are not folded away, and among them the quick-insert row. */
export function useDisplayList() {
  const flow = useFlowStore()

  /** The index of the row above which the quick-insert row stands; none while it rests after the last. */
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

  /** Where in the flow something lands that is put into the gap above an entry. */
  const indexAt = (gap: number) => flow.visibleIndexes[rowsAbove(gap)] ?? flow.nodes.length

  /** The level that it gets there. */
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
