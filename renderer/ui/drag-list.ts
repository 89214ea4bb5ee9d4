import { useEventListener } from '@vueuse/core'
import Sortable from 'sortablejs'
import { watch, type ShallowRef } from 'vue'

interface DragListOptions extends Sortable.Options {
  /** A row was dragged from one place in this list to another. */
  onReorder?: (from: number, to: number) => void
  /** A copy of another list's row was dropped here. */
  onDropCopy?: (from: number, to: number) => void
}

/**
 * Lets the rows of a list be dragged. The rows are Vue's, so each is put back where it was and the drag is only
 * reported: the caller changes its data.
 */
export function useDragList(
  list: Readonly<ShallowRef<HTMLElement | null>>,
  { onReorder, onDropCopy, ...options }: DragListOptions,
): void {
  // The library's scrolling throws while the pointer is outside the window.
  useEventListener(
    'pointermove',
    (event) =>
      Sortable.active && !document.elementFromPoint(event.clientX, event.clientY) && event.stopPropagation(),
    { capture: true },
  )

  watch(list, (element, _before, onCleanup) => {
    if (!element) return
    let successor: Node | null = null
    const sortable = Sortable.create(element, {
      animation: 150,
      forceFallback: true,
      fallbackOnBody: true,
      fallbackTolerance: 3,
      touchStartThreshold: 3,
      ghostClass: 'opacity-40',
      ...options,
      onChoose: ({ item }) => (successor = item.nextSibling),
      onUpdate({ item, oldIndex = 0, newIndex = 0 }) {
        element.insertBefore(item, successor)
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

export function moveEntry<Entry>(entries: readonly Entry[], from: number, to: number): Entry[] {
  return entries.toSpliced(from, 1).toSpliced(to, 0, ...entries.slice(from, from + 1))
}
