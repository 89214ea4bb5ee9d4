import { eventBus_default } from '@/foundation/page/event-bus'
import { shallowRef } from 'vue'

/** An atom of the palette, or a row of the list, on its way to a place in the flow. */
type Dragged = { title: string; icon?: string } & ({ atomKey: string } | { rowId: string })

/** A hand that means to click moves a little, too. */
const DRAG_DISTANCE = 5

export const dragged = shallowRef<Dragged>()
export const dragPointer = shallowRef({ x: 0, y: 0 })

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    flowDrop: [dragged: Dragged]
  }
}

/**
 * Follows a press that may become a drag; Escape gives it up. By pointer events, since the row that was picked
 * up leaves the page when the list scrolls, and the browser's own dragging doesn't let the wheel turn.
 */
export function beginDrag(press: PointerEvent, what: Dragged): void {
  if (press.button !== 0) return
  const listening = new AbortController()
  const options = { signal: listening.signal, capture: true }

  function end(): void {
    listening.abort()
    dragged.value = undefined
  }

  function move({ clientX: x, clientY: y, buttons }: PointerEvent): void {
    if (!buttons) return end()
    dragPointer.value = { x, y }
    if (Math.hypot(x - press.clientX, y - press.clientY) > DRAG_DISTANCE) dragged.value = what
  }

  function release(): void {
    if (dragged.value) eventBus_default.$emit('flowDrop', what)
    end()
  }

  addEventListener('pointermove', move, options)
  addEventListener('pointerup', release, options)
  addEventListener('pointercancel', end, options)
  // Of a text that is selected all over the window the browser would begin a drag of its own, and cancel this one.
  addEventListener('dragstart', (event) => event.preventDefault(), options)
  addEventListener('keydown', ({ key }) => key === 'Escape' && end(), options)
}
