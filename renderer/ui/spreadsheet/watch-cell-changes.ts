import {
  InsertColMutation,
  InsertRowMutation,
  MoveColsMutation,
  MoveRangeMutation,
  MoveRowsMutation,
  RemoveColMutation,
  RemoveRowMutation,
  ReorderRangeMutation,
  SetArrayFormulaDataMutation,
  SetRangeValuesMutation,
  type ISetRangeValuesMutationParams,
} from '@univerjs/preset-sheets-core'
import { ObjectMatrix } from '@univerjs/presets'
import { getCellValue } from './cell-value'
import type { Spreadsheet } from './create-spreadsheet'
import { getSpilledValues, type CellValues } from './spilled-values'
import type { CellChange } from './workbook'

/** Ids of Univer mutations that move cells, but don't list the moved cells in their parameters. */
const shiftingMutations = new Set(
  [
    InsertColMutation,
    InsertRowMutation,
    MoveColsMutation,
    MoveRangeMutation,
    MoveRowsMutation,
    RemoveColMutation,
    RemoveRowMutation,
    ReorderRangeMutation,
  ].map(({ id }) => id),
)

const editingMutations = new Set([
  ...shiftingMutations,
  SetRangeValuesMutation.id,
  SetArrayFormulaDataMutation.id,
])

/**
 * Calls `report` after each edit, with all cells that the edit has changed. Returns a function that changes
 * the sheet without such a report. This function first reports the edit in progress, if there is one.
 */
export function watchCellChanges(spreadsheet: Spreadsheet, report: (changes: CellChange[]) => void) {
  const { univerAPI } = spreadsheet
  let isMuted = false
  /**
   * Results that array formulas displayed in neighbouring cells at the time of the last report. Univer
   * doesn't say which of these cells change, so they're compared after each edit.
   */
  let reportedSpill: CellValues = new ObjectMatrix()
  let reportedSheet: unknown
  /**
   * Cell values before the edit in progress. One edit can consist of several Univer mutations: for a typed
   * date, one sets the number and another one the format.
   */
  let edit: { before: CellValues; beforeShift?: CellValues } | undefined

  function activeCells() {
    const sheet = univerAPI.getActiveWorkbook()?.getActiveSheet().getSheet()
    const getStyle = (id: string) => sheet?.getStyleDataByHash(id)
    const spilled = getSpilledValues(spreadsheet)
    const valueAt = (row: number, column: number) =>
      spilled.getValue(row, column) ?? getCellValue(sheet?.getCellRaw(row, column) ?? {}, getStyle)
    const values: () => CellValues = () => {
      const all: CellValues = new ObjectMatrix()
      sheet?.getCellMatrix().forValue((row, column) => void all.setValue(row, column, valueAt(row, column)))
      return all
    }
    return { sheet, spilled, valueAt, values }
  }

  function finishEdit(): void {
    if (!edit) return
    const { before, beforeShift } = edit
    edit = undefined
    const { sheet, spilled, valueAt, values } = activeCells()
    const changed: ObjectMatrix<true> = new ObjectMatrix()
    // Skip cells whose value is still the same. The mutations also list empty cells of a cleared column, and
    // formulas whose result hasn't changed.
    before.forValue((row, column, value) => {
      if (value !== valueAt(row, column)) changed.setValue(row, column, true)
    })
    // If another sheet is displayed now, the results in `reportedSpill` don't belong to this sheet.
    if (sheet !== reportedSheet) reportedSpill = new ObjectMatrix()
    reportedSheet = sheet
    for (const cells of [reportedSpill, spilled]) {
      cells.forValue((row, column) => {
        const isNew = reportedSpill.getValue(row, column) !== spilled.getValue(row, column)
        if (isNew) changed.setValue(row, column, true)
      })
    }
    reportedSpill = spilled
    for (const cells of beforeShift ? [beforeShift, values()] : []) {
      cells.forValue((row, column) => {
        const value = beforeShift?.getValue(row, column) ?? null
        if (value !== valueAt(row, column)) changed.setValue(row, column, true)
      })
    }
    const changes: CellChange[] = []
    changed.forValue((row, column) => void changes.push({ row, column, value: valueAt(row, column) }))
    if (changes.length) report(changes)
  }

  univerAPI.addEvent(univerAPI.Event.BeforeCommandExecute, ({ id, params }) => {
    if (isMuted || !editingMutations.has(id)) return
    if (!edit) queueMicrotask(finishEdit)
    const { before } = (edit ??= { before: new ObjectMatrix() })
    const { valueAt, values } = activeCells()
    if (shiftingMutations.has(id)) edit.beforeShift ??= values()
    if (id === SetRangeValuesMutation.id) {
      const { cellValue }: ISetRangeValuesMutationParams = params
      new ObjectMatrix(cellValue).forValue((row, column) => {
        if (before.getValue(row, column) === undefined) before.setValue(row, column, valueAt(row, column))
      })
    }
  })

  return function changeWithoutReport(change: () => void): void {
    finishEdit()
    isMuted = true
    try {
      change()
    } finally {
      isMuted = false
    }
  }
}
