import { eventBus_default } from '@/foundation/page/event-bus'
import { shallowRef } from 'vue'

/** The item that the user is dragging: an atom from the palette, or a row of the flow. */
type Dragged = { title: string; icon?: string } & ({ atomKey: string } | { rowId: string })

/**
 * Distance in pixels from which a movement counts as dragging. The pointer also moves a little during a
 * click.
 */
const DRAG_DISTANCE = 5

export const draggedItem = shallowRef<Dragged>()
export const dragPointer = shallowRef({ x: 0, y: 0 })

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    flowDrop: [dragged: Dragged]
  }
}

/**
 * Starts to drag an item when the pointer has moved far enough after the press. Escape cancels. Native drag
 * and drop is not used, because it blocks the mouse wheel, and ends when the dragged row is removed from the
 * page during scrolling.
 */
export function startDragOnMove(press: PointerEvent, item: Dragged): void {
  if (press.button !== 0) return
  const listening = new AbortController()
  const options = { signal: listening.signal, capture: true }

  function end(): void {
    listening.abort()
    draggedItem.value = undefined
  }

  function move({ clientX: x, clientY: y, buttons }: PointerEvent): void {
    if (!buttons) return end()
    dragPointer.value = { x, y }
    if (Math.hypot(x - press.clientX, y - press.clientY) > DRAG_DISTANCE) draggedItem.value = item
  }

  function release(): void {
    if (draggedItem.value) eventBus_default.$emit('flowDrop', item)
    end()
  }

  addEventListener('pointermove', move, options)
  addEventListener('pointerup', release, options)
  addEventListener('pointercancel', end, options)
  // If the user has selected text in the window, the browser would start to drag that text, and cancel our
  // drag.
  addEventListener('dragstart', (event) => event.preventDefault(), options)
  addEventListener('keydown', ({ key }) => key === 'Escape' && end(), options)
}
