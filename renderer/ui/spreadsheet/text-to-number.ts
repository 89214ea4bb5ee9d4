import { CellAlertManagerService, TextToNumberCommand } from '@univerjs/preset-sheets-core'
import type { ICellData, IRange, Nullable } from '@univerjs/presets'
import type { Engine } from './engine'
import { valueOfText } from './typed-value'

const readsAsNumber = (cell: Nullable<ICellData>) =>
  typeof cell?.v === 'string' && Number(cell.v) === valueOfText(cell.v)

/** The engine offers to make numbers of texts. It may where they read the same, but not of an identity number. */
export function offerExactNumbersOnly({ univer, univerAPI }: Engine): void {
  const cells = () => univerAPI.getActiveWorkbook()?.getActiveSheet().getSheet().getCellMatrix()

  const alerts = univer.__getInjector().get(CellAlertManagerService)
  const showAlert = alerts.showAlert.bind(alerts)
  alerts.showAlert = (alert) => {
    if (readsAsNumber(cells()?.getValue(alert.location.row, alert.location.col))) showAlert(alert)
  }

  univerAPI.addEvent(univerAPI.Event.BeforeCommandExecute, ({ id, params }) => {
    if (id !== TextToNumberCommand.id) return
    // The menu names none, and means the selection.
    const selected =
      univerAPI.getActiveWorkbook()?.getActiveSheet().getSelection()?.getActiveRangeList() ?? []
    const chosen: IRange[] = params.ranges ?? selected.map((range) => range.getRange())
    params.ranges = []
    for (const { startRow, endRow, startColumn, endColumn } of chosen) {
      cells()?.forValue((row, column, cell) => {
        const isChosen = row >= startRow && row <= endRow && column >= startColumn && column <= endColumn
        if (isChosen && readsAsNumber(cell)) {
          params.ranges.push({ startRow: row, endRow: row, startColumn: column, endColumn: column })
        }
      })
    }
  })
}
