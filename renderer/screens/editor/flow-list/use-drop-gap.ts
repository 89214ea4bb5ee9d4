import { useRafFn } from '@vueuse/core'
import { computed, watch, type Ref } from 'vue'
import { dragged, dragPointer } from './flow-drag'
import { gapAt, type Offsets } from './row-layout'

/** So near to the upper or lower edge the list scrolls, the faster the nearer. */
const EDGE = 48
const PIXELS_PER_MS = 1.2

/** The gap of the list over which something is dragged, as the position of the entry below it. */
export function useDropGap(
  viewport: Readonly<Ref<HTMLElement | null>>,
  { offsets, scrollTop }: { offsets: Readonly<Ref<Offsets>>; scrollTop: Readonly<Ref<number>> },
) {
  const inList = computed(() => {
    const box = dragged.value && viewport.value?.getBoundingClientRect()
    const { x, y } = dragPointer.value
    if (!box || x < box.left || x > box.right || y < box.top || y > box.bottom) return undefined
    return { fromTop: y - box.top, fromBottom: box.bottom - y }
  })

  const edgeScroll = useRafFn(
    ({ delta }) => {
      if (!inList.value) return
      const pull = Math.max(EDGE - inList.value.fromBottom, 0) - Math.max(EDGE - inList.value.fromTop, 0)
      if (pull) viewport.value?.scrollBy(0, (pull / EDGE) * PIXELS_PER_MS * delta)
    },
    { immediate: false },
  )
  watch(dragged, (what) => (what ? edgeScroll.resume() : edgeScroll.pause()))

  // The last entry is the quick-insert row at rest: what is dropped below it lands above it.
  return computed(
    () =>
      inList.value &&
      Math.min(gapAt(offsets.value, inList.value.fromTop + scrollTop.value), offsets.value.length - 2),
  )
}
