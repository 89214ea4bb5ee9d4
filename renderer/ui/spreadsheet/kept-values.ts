import {
  AFTER_CELL_EDIT,
  SetRangeValuesMutation,
  SheetInterceptorService,
  type ISetRangeValuesMutationParams,
} from '@univerjs/preset-sheets-core'
import { ObjectMatrix, type ICellData } from '@univerjs/presets'
import { textIn } from './cell-value'
import type { Engine } from './engine'
import { markedText } from './pasted-text'
import { cellOfText } from './typed-value'

/** Its kind is settled, so the engine reads no number or date into it. */
function settled(cell: ICellData, before: ICellData | undefined): ICellData {
  const text = textIn(cell)
  if (!text || text.includes('\n')) return cell
  return { ...cell, p: null, ...(markedText(text) ?? cellOfText(text, before)) }
}

/**
 * Every way to change a cell ends in one step of the engine. There a text stays the text that it is, and nothing
 * gets a format: the table stores none, so a cell would show another value than the robots read.
 */
export function keepValues({ univer, univerAPI }: Engine): void {
  univerAPI.addEvent(univerAPI.Event.BeforeCommandExecute, ({ id, params }) => {
    if (id !== SetRangeValuesMutation.id) return
    const { unitId, subUnitId, cellValue, sourceFormulaData }: ISetRangeValuesMutationParams = params
    if (sourceFormulaData) return
    const sheet = univerAPI.getWorkbook(unitId)?.getSheetBySheetId(subUnitId)?.getSheet()
    new ObjectMatrix(cellValue).forValue((row, column, cell) => {
      if (!cell || cell.f || cell.si || (cell.v === undefined && !cell.p)) return
      if (!cell.t && typeof cell.v !== 'number') {
        Object.assign(cell, settled(cell, sheet?.getCellRaw(row, column) ?? undefined))
      }
      if (typeof cell.s !== 'string') cell.s = { ...cell.s, n: null }
    })
  })

  // What is typed is settled before the engine asks whether it has changed anything, and adds a format of its own.
  const { writeCellInterceptor } = univer.__getInjector().get(SheetInterceptorService)
  writeCellInterceptor.intercept(AFTER_CELL_EDIT, {
    priority: 1,
    handler: (cell, { worksheet, row, col }, next) =>
      !cell || cell.f || cell.t ? next(cell) : settled(cell, worksheet.getCellRaw(row, col) ?? undefined),
  })
}
