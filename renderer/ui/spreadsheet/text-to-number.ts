import {
  CellAlertManagerService,
  SetRangeValuesCommand,
  TextToNumberCommand,
} from '@univerjs/preset-sheets-core'
import { ObjectMatrix, type ICellData, type IRange, type Nullable } from '@univerjs/presets'
import { createCell } from './cell-value'
import type { Spreadsheet } from './create-spreadsheet'
import { parseCellText } from './parse-cell-text'

function convertToNumberCell(cell: Nullable<ICellData>): ICellData | undefined {
  const value = typeof cell?.v === 'string' && parseCellText(cell.v)
  return typeof value === 'number' ? createCell(value) : undefined
}

/**
 * Makes Univer's command "Text to Number" convert only amounts, such as 1,234.50. Identity numbers and other
 * codes stay texts, because they would lose digits as numbers.
 */
export function limitTextToNumber({ univer, univerAPI }: Spreadsheet): void {
  const cells = () => univerAPI.getActiveWorkbook()?.getActiveSheet().getSheet().getCellMatrix()

  const alerts = univer.__getInjector().get(CellAlertManagerService)
  const showAlert = alerts.showAlert.bind(alerts)
  alerts.showAlert = (alert) => {
    if (convertToNumberCell(cells()?.getValue(alert.location.row, alert.location.col))) showAlert(alert)
  }

  univerAPI.addEvent(univerAPI.Event.BeforeCommandExecute, ({ id, params }) => {
    if (id !== TextToNumberCommand.id) return
    // If the user starts the command in the context menu, `params` contains no ranges. Then convert the
    // selected cells.
    const selected =
      univerAPI.getActiveWorkbook()?.getActiveSheet().getSelection()?.getActiveRangeList() ?? []
    const chosen: IRange[] = params.ranges ?? selected.map((range) => range.getRange())
    // Pass no cells to Univer, but convert them in the following lines. Univer wouldn't convert +1,234.50 and
    // ￥5.00, and would give number formats to the other cells.
    params.ranges = []
    const numbers: ObjectMatrix<ICellData> = new ObjectMatrix()
    for (const { startRow, endRow, startColumn, endColumn } of chosen) {
      cells()?.forValue((row, column, cell) => {
        const isChosen = row >= startRow && row <= endRow && column >= startColumn && column <= endColumn
        const number = isChosen && convertToNumberCell(cell)
        if (number) numbers.setValue(row, column, number)
      })
    }
    if (numbers.getSizeOf() === 0) return
    univerAPI.syncExecuteCommand(SetRangeValuesCommand.id, { value: numbers.getMatrix() })
    alerts.clearAlert()
  })
}
