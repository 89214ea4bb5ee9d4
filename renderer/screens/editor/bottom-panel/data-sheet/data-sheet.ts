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

  onPageEvent('hand-over-typing', () => sheet.value?.finishTyping())

  const redraw = () => sheet.value?.createWorkbook(snapshotOf(store.dataTable?.data))

  let isBehind = false
  watch([() => store.dataTable, () => store.redraws], ([table, redraws], [before, redrawsBefore]) => {
    if (!isReady.value) return void (isBehind = true)
    if (!table || redraws !== redrawsBefore) return redraw()
    const changes = changedCells(before?.data ?? [], table.data)
    if (changes.length === 0) return
    sheet.value?.updateCellValues(changes.map(({ col, ...cell }) => ({ ...cell, column: col })))
  })

  return {
    sheet,
    isReady,
    /** Answers the workbook that a new widget starts with. */
    start(): WorkbookSnapshot {
      isStarted.value = false
      isBehind = false
      return snapshotOf(store.dataTable?.data)
    },
    handleReady(): void {
      isStarted.value = true
      if (isBehind) redraw()
    },
    handleCellUpdate(changes: CellChange[]): void {
      if (changes.length === 0) return
      void store.updateDataTableCell(changes.map(({ column, ...cell }) => ({ ...cell, col: column })))
    },
  }
})

export { provideDataSheet }

export function useDataSheet() {
  const state = injectDataSheet()
  if (!state) throw new Error('useDataSheet works inside the bottom panel only')
  return state
}
