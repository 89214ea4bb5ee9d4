import { useModal } from '@/ui'
import { watch } from 'vue'

/**
 * The positions of count-down dialogs, measured in dialogs from the centre of the page. The top of the page
 * stays free for messages.
 */
const positions = [0, 1, -1].flatMap((column) => [0, 1, -1, 2].map((row) => ({ column, row })))

const usedIndexes = new Set<number>()

/**
 * Returns a free position for a count-down dialog, because several tasks may start at the same time. A dialog
 * keeps its position until it is closed. If the other dialogs moved then, the user could stop the wrong task.
 */
export function useCountDownPosition() {
  const isOnlyDialog = usedIndexes.size === 0
  let index = 0
  while (usedIndexes.has(index)) index++
  usedIndexes.add(index)
  const modal = useModal()
  watch(
    () => modal.visible,
    () => usedIndexes.delete(index),
    { flush: 'sync' },
  )
  return { ...positions[index % positions.length]!, index, isOnlyDialog }
}
