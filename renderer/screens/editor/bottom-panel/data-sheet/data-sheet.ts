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
 * The state that the spreadsheet shares with its controls in the tab bar. It also keeps the spreadsheet and
 * the stored data table in sync.
 */
const [provideDataSheet, injectDataSheet] = createInjectionState(() => {
  const store = useDataTableStore()
  const sheet = shallowRef<InstanceType<typeof LazySheet> | null>(null)
  const isStarted = ref(false)
  const isReady = computed(() => isStarted.value && !!sheet.value)

  onPageEvent('store-typed-text', () => sheet.value?.reportTypedText())

  /**
   * The data table that the spreadsheet displays. The store writes saved edits of the user into this same
   * object.
   */
  let shownTable = store.dataTable
  /**
   * The user's edits that are still being saved, by cell. Older values from the engine must not replace them.
   */
  const unsavedEdits = new Map<string, CellChange>()
  const cellKey = ({ row, column }: { row: number; column: number }) => `${row},${column}`

  function updateSheet(cells: CellChange[]): void {
    if (cells.length > 0) sheet.value?.updateCellValues(cells)
  }

  /**
   * Updates only the cells that have changed. A new workbook would discard the selection and the cell that
   * the user is editing.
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

  /** Called when a save has finished. If it has failed, the cells display their stored values again. */
  function finishSave(changes: CellChange[], isSaved: boolean): void {
    // If the user has edited a cell again during the save, a newer save is responsible for this cell.
    const finished = changes.filter((change) => unsavedEdits.get(cellKey(change)) === change)
    for (const change of finished) unsavedEdits.delete(cellKey(change))
    if (isSaved) return
    const stored = store.dataTable?.data ?? []
    updateSheet(finished.map(({ row, column }) => ({ row, column, value: stored[row]?.[column] ?? null })))
  }

  // Also watch `sheet`, because the data table may have changed while the spreadsheet was loading.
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
    /** Returns the initial workbook for a new spreadsheet component. */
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
