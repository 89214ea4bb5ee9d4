import {
  AFTER_CELL_EDIT,
  SetRangeValuesMutation,
  SheetInterceptorService,
  type ISetRangeValuesMutationParams,
} from '@univerjs/preset-sheets-core'
import {
  CellValueType,
  getNumfmtParseValueFilter,
  isRealNum,
  ObjectMatrix,
  type ICellData,
} from '@univerjs/presets'
import { textIn } from './cell-value'
import type { Engine } from './engine'

/** Whether the engine would take a text for a number, and with which format: "2024/3/5" has one, "0071" none. */
function numberIn(text: ICellData['v']): { format?: string } | undefined {
  const reading = typeof text === 'string' ? getNumfmtParseValueFilter(text) : undefined
  if (reading) return { format: reading.z }
  return isRealNum(text) ? {} : undefined
}

/** Whoever changes a text such as "0071" or "1-2" wants no number or date instead. */
function staysText(typed: ICellData['v'], { t, v }: ICellData): boolean {
  if (t !== CellValueType.STRING && t !== CellValueType.FORCE_STRING) return false
  const [before, after] = [numberIn(v), numberIn(typed)]
  return !!before && !!after && !before.format === !after.format
}

/** The engine leaves its format to an emptied cell, and would show a 100 that is typed there as a date. */
export function keepValuesAsTyped({ univer, univerAPI }: Engine): void {
  const { writeCellInterceptor } = univer.__getInjector().get(SheetInterceptorService)
  writeCellInterceptor.intercept(AFTER_CELL_EDIT, {
    priority: 1,
    handler(cell, { worksheet, row, col }, next) {
      if (!cell) return next(cell)
      const typed = textIn(cell)
      if (staysText(typed, worksheet.getCellRaw(row, col) ?? {})) {
        return next({ ...cell, p: null, v: typed, t: CellValueType.FORCE_STRING })
      }
      const pattern = numberIn(typed)?.format
      return next({
        ...cell,
        s: { ...(typeof cell.s === 'object' && cell.s), n: pattern ? { pattern } : null },
      })
    },
  })

  univerAPI.addEvent(univerAPI.Event.BeforeCommandExecute, ({ id, params }) => {
    if (id !== SetRangeValuesMutation.id) return
    const { cellValue, sourceFormulaData }: ISetRangeValuesMutationParams = params
    if (sourceFormulaData) return
    new ObjectMatrix(cellValue).forValue((_row, _column, cell) => {
      if (cell && cell.v !== undefined && typeof cell.s !== 'string' && !cell.s?.n) {
        cell.s = { ...cell.s, n: null }
      }
    })
  })
}
