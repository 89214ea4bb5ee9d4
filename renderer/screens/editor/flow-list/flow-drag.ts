import { eventBus_default } from '@/foundation/page/event-bus'
import { shallowRef } from 'vue'

/** What the user is dragging: an action from the palette, or a row of the flow. */
type Dragged = { title: string; icon?: string } & ({ atomKey: string } | { rowId: string })

/**
 * The user is dragging an item if the pointer has moved farther than this, in pixels. It also moves a little
 * during a normal click.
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
 * Called when the user presses the mouse button on an item. Starts to drag the item as soon as the pointer
 * has moved far enough. The drag and drop of the browser can't be used here, because it blocks the mouse
 * wheel, and ends when the dragged row is scrolled out of view.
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
  // If text is selected in the window, the browser would start to drag this text, and we would receive no
  // further pointer events.
  addEventListener('dragstart', (event) => event.preventDefault(), options)
  addEventListener('keydown', ({ key }) => key === 'Escape' && end(), options)
}
