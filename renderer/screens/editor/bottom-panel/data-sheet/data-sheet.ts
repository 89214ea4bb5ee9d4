import type { CellValue } from '@/api/engine/data-table'
import { changedCells } from '@/automation/project/editing/data-table-cells'
import { useDataTableStore } from '@/automation/project/editing/data-table-store'
import { onPageEvent } from '@/foundation/page/event-bus'
import type { CellChange, LazySheet, WorkbookSnapshot } from '@/ui'
import { toSnapshot } from '@/ui/spreadsheet/sheet-utils'
import { createInjectionState } from '@vueuse/core'
import { computed, ref, shallowRef, watch } from 'vue'

const snapshotOf = (rows: CellValue[][] = []) => toSnapshot('datatable.xlsx', [{ name: 'Sheet1', rows }])

/** Ties the spreadsheet in the tab, and the controls in the tab bar, to the stored table. */
const [provideDataSheet, injectDataSheet] = createInjectionState(() => {
  const store = useDataTableStore()
  const sheet = shallowRef<InstanceType<typeof LazySheet> | null>(null)
  const isStarted = ref(false)
  const isReady = computed(() => isStarted.value && !!sheet.value)

  onPageEvent('hand-over-typing', () => sheet.value?.handOverTyping())

  /** The table that the sheet shows. The user's stored edits are written into it. */
  let shown = store.dataTable
  /** The user's newest edits while they are sent: what the engine held before doesn't replace them. */
  const unstored = new Map<string, CellChange>()
  const keyOf = ({ row, column }: { row: number; column: number }) => `${row},${column}`

  function putIn(cells: CellChange[]): void {
    if (cells.length > 0) sheet.value?.updateCellValues(cells)
  }

  /** Puts what has changed into the sheet: one built anew would take the open cell and the selection from the user. */
  function showChanges(): void {
    const cells = changedCells(shown?.data ?? [], store.dataTable?.data ?? [])
    shown = store.dataTable
    putIn(
      cells
        .map(({ col, ...cell }) => ({ ...cell, column: col }))
        .filter((cell) => !unstored.has(keyOf(cell))),
    )
  }

  /** What was not stored goes back to what is. */
  function settle(changes: CellChange[], areStored: boolean): void {
    // Those that were edited once more meanwhile have a write of their own.
    const settled = changes.filter((change) => unstored.get(keyOf(change)) === change)
    for (const change of settled) unstored.delete(keyOf(change))
    if (areStored) return
    const stored = store.dataTable?.data ?? []
    putIn(settled.map(({ row, column }) => ({ row, column, value: stored[row]?.[column] ?? null })))
  }

  // The table may have changed while the sheet was loading.
  watch(
    [sheet, () => store.dataTable, () => store.replacements],
    ([widget, table, count], [, , countBefore]) => {
      if (!widget) return
      if (count === countBefore) return showChanges()
      shown = table
      widget.createWorkbook(snapshotOf(table?.data))
    },
  )

  return {
    sheet,
    isReady,
    /** Answers the workbook that a new widget starts with. */
    start(): WorkbookSnapshot {
      isStarted.value = false
      shown = store.dataTable
      return snapshotOf(shown?.data)
    },
    handleReady: () => void (isStarted.value = true),
    async handleCellUpdate(changes: CellChange[]): Promise<void> {
      for (const change of changes) unstored.set(keyOf(change), change)
      let isStored = false
      try {
        isStored = await store.updateDataTableCell(
          changes.map(({ column, ...cell }) => ({ ...cell, col: column })),
        )
      } finally {
        settle(changes, isStored)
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
