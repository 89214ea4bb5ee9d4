import { refAutoReset, useElementSize, useEventListener } from '@vueuse/core'
import {
  computed,
  nextTick,
  onScopeDispose,
  shallowRef,
  triggerRef,
  watch,
  type Directive,
  type Ref,
} from 'vue'
import { offsetsOf, rangeIn, topOf } from './row-layout'

/** What a row counts until it has been drawn: a name and a sentence of one line. */
const USUAL_ROW_HEIGHT = 52
const BUFFER_ROWS = 8
const LEAP_MS = 150
const SCROLL_MS = 300

const nextFrame = () => new Promise<number>(requestAnimationFrame)

/** Says which of a long list's ids to draw in a scrolling element; `vMeasured` goes on each, with its id. */
export function useVirtualRows(
  items: Readonly<Ref<readonly string[]>>,
  viewport: Readonly<Ref<HTMLElement | null>>,
) {
  const heights = shallowRef(new Map<string, number>())
  const offsets = computed(() => {
    const known = heights.value
    return offsetsOf(items.value, (id) => known.get(id) ?? USUAL_ROW_HEIGHT)
  })

  const scrollTop = shallowRef(0)
  const { height } = useElementSize(viewport)
  useEventListener(viewport, 'scroll', () => (scrollTop.value = viewport.value?.scrollTop ?? 0), {
    passive: true,
  })

  // While the list leaps by whole screens, the rows beyond its edges would be made for nothing.
  const buffer = refAutoReset(BUFFER_ROWS, LEAP_MS)
  watch(scrollTop, (top, before) => Math.abs(top - before) > height.value && (buffer.value = 0))

  const range = computed(() => rangeIn(offsets.value, scrollTop.value, height.value, buffer.value))
  const first = computed(() => range.value[0])
  const end = computed(() => range.value[1])

  let relayout = 0
  const ids = new WeakMap<Element, string>()
  const observer = new ResizeObserver((entries) => {
    const known = heights.value
    for (const { target, contentRect } of entries) {
      const id = ids.get(target)
      // A page that is kept in the background measures nothing.
      if (!id || !contentRect.height || contentRect.height === (known.get(id) ?? USUAL_ROW_HEIGHT)) continue
      known.set(id, contentRect.height)
      // Laying out again within this report would make the browser complain of a loop.
      relayout ||= requestAnimationFrame(() => {
        relayout = 0
        triggerRef(heights)
      })
    }
  })

  const vMeasured: Directive<Element, string> = {
    mounted(element, { value }) {
      ids.set(element, value)
      observer.observe(element)
    },
    beforeUnmount: (element) => observer.unobserve(element),
  }

  /** The scroll under way; another one, or the user's own, takes over. */
  let glide: symbol | undefined
  const stopGliding = () => void (glide = undefined)
  useEventListener(viewport, ['wheel', 'pointerdown'], stopGliding, { passive: true })

  /** Glides until the item stands at the top. */
  async function scrollTo(id: string): Promise<void> {
    const own = Symbol()
    await nextTick()
    const element = viewport.value
    const position = items.value.indexOf(id)
    if (!element || position < 0) return
    glide = own
    const from = element.scrollTop
    const began = await nextFrame()
    // The goal moves as rows are measured on the way, and for some frames after the arrival.
    for (let framesThere = 0; framesThere < 4 && glide === own;) {
      const part = Math.min((performance.now() - began) / SCROLL_MS, 1)
      element.scrollTop = from + (topOf(offsets.value, position) - from) * part
      if (part === 1) framesThere++
      await nextFrame()
    }
    if (glide === own) stopGliding()
  }

  /** Scrolls no further than it takes to show the item. */
  function keepInView(id: string): void {
    const element = viewport.value
    const position = items.value.indexOf(id)
    if (!element || position < 0) return
    const lowest = topOf(offsets.value, position + 1) - element.clientHeight
    element.scrollTop = Math.min(Math.max(element.scrollTop, lowest), topOf(offsets.value, position))
  }

  function isInView(id: string): boolean {
    const [from, to] = rangeIn(offsets.value, scrollTop.value, height.value, 0)
    return items.value.slice(from, to).includes(id)
  }

  onScopeDispose(() => {
    stopGliding()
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
    isInView,
    isGliding: () => glide !== undefined,
  }
}
