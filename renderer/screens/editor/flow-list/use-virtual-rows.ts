import { useElementSize, useEventListener } from '@vueuse/core'
import { computed, nextTick, onScopeDispose, shallowRef, triggerRef, type Directive, type Ref } from 'vue'
import { offsetsOf, rangeIn, topOf } from './row-layout'

/** What a row counts until it has been drawn. */
const MIN_ROW_HEIGHT = 40
const BUFFER_ROWS = 8
const SCROLL_MS = 300

const nextFrame = () => new Promise<number>(requestAnimationFrame)

/** Says which of a long list's items to draw in a scrolling element; `vMeasured` goes on each, with its id. */
export function useVirtualRows<Item extends { id: string }>(
  items: Readonly<Ref<readonly Item[]>>,
  viewport: Readonly<Ref<HTMLElement | null>>,
) {
  const heights = shallowRef(new Map<string, number>())
  const offsets = computed(() => {
    const known = heights.value
    return offsetsOf(items.value, ({ id }) => known.get(id) ?? MIN_ROW_HEIGHT)
  })

  const scrollTop = shallowRef(0)
  const { height } = useElementSize(viewport)
  useEventListener(viewport, 'scroll', () => (scrollTop.value = viewport.value?.scrollTop ?? 0), {
    passive: true,
  })

  const range = computed(() => rangeIn(offsets.value, scrollTop.value, height.value, BUFFER_ROWS))
  const first = computed(() => range.value[0])
  const end = computed(() => range.value[1])

  const ids = new WeakMap<Element, string>()
  const observer = new ResizeObserver((entries) => {
    const known = heights.value
    for (const { target, contentRect } of entries) {
      const id = ids.get(target)
      // A page that is kept in the background measures nothing.
      if (!id || !contentRect.height || contentRect.height === (known.get(id) ?? MIN_ROW_HEIGHT)) continue
      known.set(id, contentRect.height)
      // Laying out again within this report would make the browser complain of a loop.
      relayout ||= requestAnimationFrame(() => {
        relayout = 0
        triggerRef(heights)
      })
    }
  })
  let relayout = 0

  const vMeasured: Directive<Element, string> = {
    mounted(element, { value }) {
      ids.set(element, value)
      observer.observe(element)
    },
    beforeUnmount: (element) => observer.unobserve(element),
  }

  let newestScroll = 0
  useEventListener(viewport, 'wheel', () => newestScroll++, { passive: true })

  /** Glides until the item stands at the top, or `margin` below it. */
  async function scrollTo(id: string, margin = 0): Promise<void> {
    const scroll = ++newestScroll
    await nextTick()
    const element = viewport.value
    const position = items.value.findIndex((item) => item.id === id)
    if (!element || position < 0) return
    const from = element.scrollTop
    const began = await nextFrame()
    // The goal moves as rows are measured on the way, and for some frames after the arrival.
    for (let framesThere = 0; framesThere < 4 && scroll === newestScroll; ) {
      const part = Math.min((performance.now() - began) / SCROLL_MS, 1)
      element.scrollTop = from + (topOf(offsets.value, position) - margin - from) * part
      if (part === 1) framesThere++
      await nextFrame()
    }
  }

  /** Scrolls no further than it takes to show the item. */
  function keepInView(id: string): void {
    const element = viewport.value
    const position = items.value.findIndex((item) => item.id === id)
    if (!element || position < 0) return
    const lowest = topOf(offsets.value, position + 1) - element.clientHeight
    element.scrollTop = Math.min(Math.max(element.scrollTop, lowest), topOf(offsets.value, position))
  }

  onScopeDispose(() => {
    newestScroll++
    observer.disconnect()
    cancelAnimationFrame(relayout)
  })

  return {
    offsets,
    scrollTop,
    first,
    drawn: computed(() => items.value.slice(first.value, end.value)),
    spaceAbove: computed(() => topOf(offsets.value, first.value)),
    spaceBelow: computed(() => topOf(offsets.value, items.value.length) - topOf(offsets.value, end.value)),
    vMeasured,
    scrollTo,
    keepInView,
  }
}
