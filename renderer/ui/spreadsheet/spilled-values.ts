import { FormulaDataModel } from '@univerjs/preset-sheets-core'
import { ObjectMatrix } from '@univerjs/presets'
import { getCellValue } from './cell-value'
import type { Spreadsheet } from './create-spreadsheet'
import type { CellChange } from './workbook'

export type CellValues = ObjectMatrix<CellChange['value']>

/**
 * Returns the results that array formulas, such as =A1:A3*2, display in cells next to the formula cell.
 * Univer stores these values separately from the sheet.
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
    // Return the value that the cell displays: 0 for a reference to an empty cell, nothing for an empty text,
    // and a number for a date.
    values.setValue(row, column, (v ?? t ?? null) === null ? 0 : getCellValue({ v, t }, () => null))
  })
  return values
}
