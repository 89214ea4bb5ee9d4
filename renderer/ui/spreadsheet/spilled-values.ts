import { FormulaDataModel } from '@univerjs/preset-sheets-core'
import { ObjectMatrix } from '@univerjs/presets'
import { valueOf } from './cell-value'
import type { Engine } from './engine'
import type { CellChange } from './workbook'

export type Values = ObjectMatrix<CellChange['value']>

/** What formulas such as =A1:A3*2 show in other cells than their own. The engine keeps it apart from the sheet. */
export function spilledValues({ univer, univerAPI }: Engine): Values {
  const values: Values = new ObjectMatrix()
  const workbook = univerAPI.getActiveWorkbook()
  if (!workbook) return values
  const ofWorkbooks = univer.__getInjector().get(FormulaDataModel).getArrayFormulaCellData()
  const cells = ofWorkbooks[workbook.getId()]?.[workbook.getActiveSheet().getSheetId()]
  new ObjectMatrix(cells).forValue((row, column, cell) => {
    if (!cell) return
    const { v, t } = cell
    // An empty cell that is referred to shows as 0, an empty text as nothing, and a date as its number.
    values.setValue(row, column, (v ?? t ?? null) === null ? 0 : valueOf({ v, t }, () => null))
  })
  return values
}
