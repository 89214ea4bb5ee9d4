import { useModal } from '@/ui'
import { watch } from 'vue'

const usedRows = new Set<number>()

/**
 * Returns a free row for a count-down dialog, because several tasks may start at the same time. Row 0 is in
 * the centre of the page, row 1 below it, and row -1 above it. A dialog keeps its row until it is closed. If
 * the other dialogs moved then, the user could stop the wrong task.
 */
export function useCountDownRow(): { row: number; isOnlyDialog: boolean } {
  const isOnlyDialog = usedRows.size === 0
  let row = 0
  while (usedRows.has(row)) row = row > 0 ? -row : 1 - row
  usedRows.add(row)
  const modal = useModal()
  watch(
    () => modal.visible,
    () => usedRows.delete(row),
    { flush: 'sync' },
  )
  return { row, isOnlyDialog }
}
