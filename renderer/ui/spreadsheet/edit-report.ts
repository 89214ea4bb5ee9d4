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
import { valueOf } from './cell-value'
import type { Engine } from './engine'
import { spilledValues, type Values } from './spilled-values'
import type { CellChange } from './workbook'

/** These shift cells without saying which. */
const shifts = new Set(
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

const edits = new Set([...shifts, SetRangeValuesMutation.id, SetArrayFormulaDataMutation.id])

/** Reports the cells that each edit changes, as one list. Answers a way to change cells without a report. */
export function reportEdits(engine: Engine, report: (changes: CellChange[]) => void) {
  const { univerAPI } = engine
  let isMuted = false
  /** Formulas fill and empty other cells than their own without a step that names them. */
  let reportedSpill: Values = new ObjectMatrix()
  let reportedSheet: unknown
  /** One edit is several steps of the engine: a typed date gets its number in one, and its format in another. */
  let edit: { before: Values; beforeShift?: Values } | undefined

  function activeCells() {
    const sheet = univerAPI.getActiveWorkbook()?.getActiveSheet().getSheet()
    const styleOf = (id: string) => sheet?.getStyleDataByHash(id)
    const spilled = spilledValues(engine)
    const valueAt = (row: number, column: number) =>
      spilled.getValue(row, column) ?? valueOf(sheet?.getCellRaw(row, column) ?? {}, styleOf)
    const values: () => Values = () => {
      const all: Values = new ObjectMatrix()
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
    // Steps name more: all of an emptied column down to the sheet's end, and formulas with the result they had.
    before.forValue((row, column, value) => {
      if (value !== valueAt(row, column)) changed.setValue(row, column, true)
    })
    // Another table may have taken the place of the one that showed them.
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
    if (isMuted || !edits.has(id)) return
    if (!edit) queueMicrotask(finishEdit)
    const { before } = (edit ??= { before: new ObjectMatrix() })
    const { valueAt, values } = activeCells()
    if (shifts.has(id)) edit.beforeShift ??= values()
    if (id === SetRangeValuesMutation.id) {
      const { cellValue }: ISetRangeValuesMutationParams = params
      new ObjectMatrix(cellValue).forValue((row, column) => {
        if (before.getValue(row, column) === undefined) before.setValue(row, column, valueAt(row, column))
      })
    }
  })

  return function unreported(change: () => void): void {
    finishEdit()
    isMuted = true
    try {
      change()
    } finally {
      isMuted = false
    }
  }
}
