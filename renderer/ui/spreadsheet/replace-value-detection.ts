import {
  AFTER_CELL_EDIT,
  SetRangeValuesMutation,
  SheetInterceptorService,
  type ISetRangeValuesMutationParams,
} from '@univerjs/preset-sheets-core'
import { ObjectMatrix, type ICellData } from '@univerjs/presets'
import { getCellText } from './cell-value'
import type { Spreadsheet } from './create-spreadsheet'
import { createTextCellIfMarked } from './preserve-texts-on-paste'
import { createCellFromText } from './parse-cell-text'

/**
 * Returns a copy of a cell with an explicit type, so that Univer doesn't convert its text to a number or
 * date.
 */
function addCellType(cell: ICellData, before: ICellData | undefined): ICellData {
  const text = getCellText(cell)
  if (!text || text.includes('\n')) return cell
  return { ...cell, p: null, ...(createTextCellIfMarked(text) ?? createCellFromText(text, before)) }
}

/**
 * Replaces Univer's detection of numbers and dates. Texts such as 0571 stay texts. Cells get no number
 * format, because the data table of a robot doesn't store formats: the user would see another value than the
 * robot reads.
 */
export function replaceValueDetection({ univer, univerAPI }: Spreadsheet): void {
  univerAPI.addEvent(univerAPI.Event.BeforeCommandExecute, ({ id, params }) => {
    if (id !== SetRangeValuesMutation.id) return
    const { unitId, subUnitId, cellValue, sourceFormulaData }: ISetRangeValuesMutationParams = params
    if (sourceFormulaData) return
    const sheet = univerAPI.getWorkbook(unitId)?.getSheetBySheetId(subUnitId)?.getSheet()
    new ObjectMatrix(cellValue).forValue((row, column, cell) => {
      if (!cell || cell.f || cell.si || (cell.v === undefined && !cell.p)) return
      if (!cell.t && typeof cell.v !== 'number') {
        Object.assign(cell, addCellType(cell, sheet?.getCellRaw(row, column) ?? undefined))
      }
      if (typeof cell.s !== 'string') cell.s = { ...cell.s, n: null }
    })
  })

  // If the user types a value, the listener above is called too late: Univer has already checked whether the
  // value has changed, and has added a number format. So set the type of the cell before these steps.
  const { writeCellInterceptor } = univer.__getInjector().get(SheetInterceptorService)
  writeCellInterceptor.intercept(AFTER_CELL_EDIT, {
    priority: 1,
    handler: (cell, { worksheet, row, col }, next) =>
      !cell || cell.f || cell.t ? next(cell) : addCellType(cell, worksheet.getCellRaw(row, col) ?? undefined),
  })
}
