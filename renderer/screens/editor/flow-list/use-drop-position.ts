import { useRafFn } from '@vueuse/core'
import { computed, watch, type Ref } from 'vue'
import { draggedItem, dragPointer } from './flow-drag'
import { findNearestGap, type RowOffsets } from './row-layout'

/**
 * The list scrolls while the user drags an item within this distance, in pixels, of its upper or lower edge.
 */
const EDGE_SIZE = 48
const PIXELS_PER_MS = 1.2

/**
 * Returns where a dragged item would be inserted if the user dropped it now: the index of the list entry
 * below the pointer's position. Also scrolls the list if the pointer is near its upper or lower edge.
 */
export function useDropPosition(
  viewport: Readonly<Ref<HTMLElement | null>>,
  { offsets, scrollTop }: { offsets: Readonly<Ref<RowOffsets>>; scrollTop: Readonly<Ref<number>> },
) {
  const pointerInList = computed(() => {
    const box = draggedItem.value && viewport.value?.getBoundingClientRect()
    const { x, y } = dragPointer.value
    if (!box || x < box.left || x > box.right || y < box.top || y > box.bottom) return undefined
    return { fromTop: y - box.top, fromBottom: box.bottom - y }
  })

  const edgeScroll = useRafFn(
    ({ delta }) => {
      if (!pointerInList.value) return
      const speed =
        Math.max(EDGE_SIZE - pointerInList.value.fromBottom, 0) -
        Math.max(EDGE_SIZE - pointerInList.value.fromTop, 0)
      if (speed) viewport.value?.scrollBy(0, (speed / EDGE_SIZE) * PIXELS_PER_MS * delta)
    },
    { immediate: false },
  )
  watch(draggedItem, (item) => (item ? edgeScroll.resume() : edgeScroll.pause()))

  // The last entry of the list is the quick-insert box. If the user drops an item below this box, the item is
  // inserted above it.
  return computed(
    () =>
      pointerInList.value &&
      Math.min(
        findNearestGap(offsets.value, pointerInList.value.fromTop + scrollTop.value),
        offsets.value.length - 2,
      ),
  )
}
