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

/**
 * Ids of the Univer mutations that move cells without naming the moved cells. After such a mutation, all
 * cells have to be compared.
 */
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
 * Calls `report` after each edit, with all cells that have changed. Returns a function that runs a change
 * without reporting it, for instance to load other values.
 */
export function watchCellChanges(
  spreadsheet: Spreadsheet,
  report: (changes: CellChange[]) => void,
): (changeWithoutReport: () => void) => void {
  const { univerAPI } = spreadsheet
  let isMuted = false
  /**
   * The values that array formulas had written into other cells after the previous edit. For example,
   * =A1:A3*2 also fills the cells below the formula. Univer doesn't report changes of these values, so they
   * are compared after each edit.
   */
  let reportedSpill: CellValues = new ObjectMatrix()
  let reportedSheet: unknown
  /**
   * Cell values before the edit in progress. One edit can consist of several Univer mutations: if the user
   * types a date, one mutation sets the number, and another one the format.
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
    // Skip cells whose value hasn't changed. Univer also lists the empty cells of a cleared column, and
    // formulas that still have the same result.
    before.forValue((row, column, value) => {
      if (value !== valueAt(row, column)) changed.setValue(row, column, true)
    })
    // If another sheet is displayed now, discard the results in `reportedSpill`, because they belong to the
    // previous sheet.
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
