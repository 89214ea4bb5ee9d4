import { useRafFn } from '@vueuse/core'
import { computed, watch, type Ref } from 'vue'
import { draggedItem, dragPointer } from './flow-drag'
import { findNearestGap, type RowOffsets } from './row-layout'

/**
 * While the user drags an item within this distance (in pixels) of the upper or lower edge, the list scrolls.
 */
const EDGE_SIZE = 48
const PIXELS_PER_MS = 1.2

/**
 * Determines the gap between two rows into which the dragged item would be dropped, as the index of the list
 * entry below the gap. Also scrolls the list during dragging.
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

  // The last list entry is the quick-insert box. An item that is dropped below the box is inserted above the
  // box.
  return computed(
    () =>
      pointerInList.value &&
      Math.min(
        findNearestGap(offsets.value, pointerInList.value.fromTop + scrollTop.value),
        offsets.value.length - 2,
      ),
  )
}
