import type { CellValue } from '@/api/engine/data-table'
import { findChangedCells } from '@/automation/project/editing/data-table-cells'
import { useDataTableStore } from '@/automation/project/editing/data-table-store'
import { onPageEvent } from '@/foundation/page/event-bus'
import type { CellChange, LazySheet, WorkbookSnapshot } from '@/ui'
import { createWorkbookSnapshot } from '@/ui/spreadsheet/sheet-utils'
import { createInjectionState } from '@vueuse/core'
import { computed, ref, shallowRef, watch } from 'vue'

const snapshotOf = (rows: CellValue[][] = []) =>
  createWorkbookSnapshot('datatable.xlsx', [{ name: 'Sheet1', rows }])

/**
 * Creates the state that the spreadsheet shares with its toolbar. Also keeps the spreadsheet and the robot's
 * stored data table in sync.
 */
const [provideDataSheet, injectDataSheet] = createInjectionState(() => {
  const store = useDataTableStore()
  const sheet = shallowRef<InstanceType<typeof LazySheet> | null>(null)
  const isStarted = ref(false)
  const isReady = computed(() => isStarted.value && !!sheet.value)

  onPageEvent('store-typed-text', () => sheet.value?.reportTypedText())

  /**
   * The data table that the spreadsheet displays. It is compared with newer versions to find changed cells.
   * The store also writes the user's saved edits into this object, so they don't count as changes.
   */
  let shownTable = store.dataTable
  /**
   * Edits of the user that are still being saved, by cell. The engine may send older values for these cells,
   * which must not replace the edits.
   */
  const unsavedEdits = new Map<string, CellChange>()
  const cellKey = ({ row, column }: { row: number; column: number }) => `${row},${column}`

  function updateSheet(cells: CellChange[]): void {
    if (cells.length > 0) sheet.value?.updateCellValues(cells)
  }

  /**
   * Displays a newer version of the data table by updating only the changed cells. A new workbook would
   * discard the selection and the text that the user is typing.
   */
  function showChanges(): void {
    const cells = findChangedCells(shownTable?.data ?? [], store.dataTable?.data ?? [])
    shownTable = store.dataTable
    updateSheet(
      cells
        .map(({ col, ...cell }) => ({ ...cell, column: col }))
        .filter((cell) => !unsavedEdits.has(cellKey(cell))),
    )
  }

  /**
   * Called when the user's edits were saved, or when saving has failed. After a failure, the cells display
   * their stored values again.
   */
  function finishSave(changes: CellChange[], isSaved: boolean): void {
    // Ignore cells that the user has edited again during this save. Their new values are being saved by a
    // later call.
    const finished = changes.filter((change) => unsavedEdits.get(cellKey(change)) === change)
    for (const change of finished) unsavedEdits.delete(cellKey(change))
    if (isSaved) return
    const stored = store.dataTable?.data ?? []
    updateSheet(finished.map(({ row, column }) => ({ row, column, value: stored[row]?.[column] ?? null })))
  }

  // Also watch `sheet`, which is set when the spreadsheet has loaded. The data table may have changed before
  // that.
  watch(
    [sheet, () => store.dataTable, () => store.replacements],
    ([widget, table, count], [, , countBefore]) => {
      if (!widget) return
      if (count === countBefore) return showChanges()
      shownTable = table
      widget.createWorkbook(snapshotOf(table?.data))
    },
  )

  return {
    sheet,
    isReady,
    /** Returns the workbook that a new spreadsheet displays first. */
    start(): WorkbookSnapshot {
      isStarted.value = false
      shownTable = store.dataTable
      return snapshotOf(shownTable?.data)
    },
    handleReady: () => void (isStarted.value = true),
    async handleCellUpdate(changes: CellChange[]): Promise<void> {
      for (const change of changes) unsavedEdits.set(cellKey(change), change)
      let isStored = false
      try {
        isStored = await store.updateDataTableCell(
          changes.map(({ column, ...cell }) => ({ ...cell, col: column })),
        )
      } finally {
        finishSave(changes, isStored)
      }
    },
  }
})

export { provideDataSheet }

export function useDataSheet() {
  const state = injectDataSheet()
  if (!state) throw new Error('useDataSheet works inside the bottom panel only')
  return state
}
