import { useEventListener } from '@vueuse/core'
import Sortable from 'sortablejs'
import { watch, type ShallowRef } from 'vue'

interface DragListOptions extends Sortable.Options {
  /** Called when the user has moved a row of this list to another position. */
  onReorder?: (from: number, to: number) => void
  /** Called when the user has dragged a row of another list into this list. The other list keeps its row. */
  onDropCopy?: (from: number, to: number) => void
}

/**
 * Lets the user drag the rows of a list. After a drag, the dragged element is put back, and `onReorder` or
 * `onDropCopy` is called. The caller then has to change its data, and Vue displays the new order.
 */
export function useDragList(
  list: Readonly<ShallowRef<HTMLElement | null>>,
  { onReorder, onDropCopy, ...options }: DragListOptions,
): void {
  // While the user drags a row outside the window, hide the pointer moves from the library Sortable. Its
  // automatic scrolling would throw an error there.
  useEventListener(
    'pointermove',
    (event) =>
      Sortable.active && !document.elementFromPoint(event.clientX, event.clientY) && event.stopPropagation(),
    { capture: true },
  )

  watch(list, (element, _before, onCleanup) => {
    if (!element) return
    let nextNode: Node | null = null
    const sortable = Sortable.create(element, {
      animation: 150,
      forceFallback: true,
      fallbackOnBody: true,
      fallbackTolerance: 3,
      touchStartThreshold: 3,
      ghostClass: 'opacity-40',
      ...options,
      onChoose: ({ item }) => (nextNode = item.nextSibling),
      onUpdate({ item, oldIndex = 0, newIndex = 0 }) {
        element.insertBefore(item, nextNode)
        onReorder?.(oldIndex, newIndex)
      },
      onAdd({ item, clone, oldIndex = 0, newIndex = 0 }) {
        clone.replaceWith(item)
        onDropCopy?.(oldIndex, newIndex)
      },
    })
    onCleanup(() => sortable.destroy())
  })
}

export function moveEntry<Entry>(entries: readonly Entry[], fromIndex: number, toIndex: number): Entry[] {
  return entries.toSpliced(fromIndex, 1).toSpliced(toIndex, 0, ...entries.slice(fromIndex, fromIndex + 1))
}
