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
import { calculateRowOffsets, getVisibleRange, getRowTop } from './row-layout'

/**
 * Assumed height in pixels of a row that has never been rendered. Rows with a name and one line of
 * description have this height.
 */
const USUAL_ROW_HEIGHT = 52
const BUFFER_ROWS = 8
const FAST_SCROLL_MS = 150
const SCROLL_MS = 300

const nextFrame = () => new Promise<number>(requestAnimationFrame)

/**
 * Determines which items of a long list are visible, so that only these have to be rendered. Each rendered
 * item needs the directive `v-measured` with its id, which measures the height of the item.
 */
export function useVirtualRows(
  items: Readonly<Ref<readonly string[]>>,
  viewport: Readonly<Ref<HTMLElement | null>>,
) {
  const heights = shallowRef(new Map<string, number>())
  const offsets = computed(() => {
    const known = heights.value
    return calculateRowOffsets(items.value, (id) => known.get(id) ?? USUAL_ROW_HEIGHT)
  })

  const scrollTop = shallowRef(0)
  const { height } = useElementSize(viewport)
  useEventListener(viewport, 'scroll', () => (scrollTop.value = viewport.value?.scrollTop ?? 0), {
    passive: true,
  })

  // Usually some additional rows are rendered above and below the visible ones. Leave them out while the user
  // scrolls quickly, because rendering would take too long.
  const buffer = refAutoReset(BUFFER_ROWS, FAST_SCROLL_MS)
  watch(scrollTop, (top, before) => Math.abs(top - before) > height.value && (buffer.value = 0))

  const range = computed(() => getVisibleRange(offsets.value, scrollTop.value, height.value, buffer.value))
  const first = computed(() => range.value[0])
  const end = computed(() => range.value[1])

  let layoutFrame = 0
  const ids = new WeakMap<Element, string>()
  const observer = new ResizeObserver((entries) => {
    const known = heights.value
    for (const { target, contentRect } of entries) {
      const id = ids.get(target)
      // Ignore a height of 0. It is measured while another screen covers the list.
      if (!id || !contentRect.height || contentRect.height === (known.get(id) ?? USUAL_ROW_HEIGHT)) continue
      known.set(id, contentRect.height)
      // Update the layout in the next frame. If the layout changed in this callback, the browser would report
      // a "ResizeObserver loop" error.
      layoutFrame ||= requestAnimationFrame(() => {
        layoutFrame = 0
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

  /**
   * Identifies the scroll animation in progress. An animation stops when this value changes: because a newer
   * animation has started, or because the user scrolls.
   */
  let animation: symbol | undefined
  const stopAnimation = () => void (animation = undefined)
  useEventListener(viewport, ['wheel', 'pointerdown'], stopAnimation, { passive: true })

  /** Scrolls smoothly until the item with this id is at the top of the visible area. */
  async function scrollTo(id: string): Promise<void> {
    const ownAnimation = Symbol()
    await nextTick()
    const element = viewport.value
    const position = items.value.indexOf(id)
    if (!element || position < 0) return
    animation = ownAnimation
    const from = element.scrollTop
    const startedAt = await nextFrame()
    // During the animation, rows are rendered and measured for the first time, which changes the position of
    // the target. So correct the scroll position for four more frames after the end of the animation.
    for (let framesThere = 0; framesThere < 4 && animation === ownAnimation;) {
      const progress = Math.min((performance.now() - startedAt) / SCROLL_MS, 1)
      element.scrollTop = from + (getRowTop(offsets.value, position) - from) * progress
      if (progress === 1) framesThere++
      await nextFrame()
    }
    if (animation === ownAnimation) stopAnimation()
  }

  /** Scrolls only as far as necessary to make the item with this id visible. */
  function scrollIntoView(id: string): void {
    const element = viewport.value
    const position = items.value.indexOf(id)
    if (!element || position < 0) return
    const lowest = getRowTop(offsets.value, position + 1) - element.clientHeight
    element.scrollTop = Math.min(Math.max(element.scrollTop, lowest), getRowTop(offsets.value, position))
  }

  function isInView(id: string): boolean {
    const [from, to] = getVisibleRange(offsets.value, scrollTop.value, height.value, 0)
    return items.value.slice(from, to).includes(id)
  }

  onScopeDispose(() => {
    stopAnimation()
    observer.disconnect()
    cancelAnimationFrame(layoutFrame)
  })

  return {
    offsets,
    scrollTop,
    first,
    renderedIds: computed(() => items.value.slice(first.value, end.value)),
    spaceAbove: computed(() => getRowTop(offsets.value, first.value)),
    spaceBelow: computed(
      () => getRowTop(offsets.value, items.value.length) - getRowTop(offsets.value, end.value),
    ),
    vMeasured,
    scrollTo,
    scrollIntoView,
    isInView,
    isScrolling: () => animation !== undefined,
  }
}
