import { FormulaDataModel } from '@univerjs/preset-sheets-core'
import { ObjectMatrix } from '@univerjs/presets'
import { getCellValue } from './cell-value'
import type { Spreadsheet } from './create-spreadsheet'
import type { CellChange } from './workbook'

export type CellValues = ObjectMatrix<CellChange['value']>

/**
 * Returns the additional results of array formulas. For example, =A1:A3*2 also fills the two cells below the
 * formula. Univer stores these values separately from the other cells.
 */
export function getSpilledValues({ univer, univerAPI }: Spreadsheet): CellValues {
  const values: CellValues = new ObjectMatrix()
  const workbook = univerAPI.getActiveWorkbook()
  if (!workbook) return values
  const cellsByWorkbook = univer.__getInjector().get(FormulaDataModel).getArrayFormulaCellData()
  const cells = cellsByWorkbook[workbook.getId()]?.[workbook.getActiveSheet().getSheetId()]
  new ObjectMatrix(cells).forValue((row, column, cell) => {
    if (!cell) return
    const { v, t } = cell
    // Use the value that the user sees in the cell: 0 for a reference to an empty cell, nothing for an empty
    // text, and a number for a date.
    values.setValue(row, column, (v ?? t ?? null) === null ? 0 : getCellValue({ v, t }, () => null))
  })
  return values
}
