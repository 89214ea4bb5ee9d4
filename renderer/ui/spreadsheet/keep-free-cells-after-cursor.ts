import {
  SelectionMoveType,
  SetSelectionsOperation,
  SetWorksheetColumnCountMutation,
  SetWorksheetRowCountMutation,
  type ISetSelectionsOperationParams,
} from '@univerjs/preset-sheets-core'
import type { Spreadsheet } from './create-spreadsheet'
import { getSizeWithFreeRoom } from './sheet-size'
import type { CellChange } from './workbook'

/**
 * Enlarges the sheet when the cursor moves, so that there are always free rows and columns after the cursor.
 * Returns a function that adds free rows and columns after other cells, for instance after pasted ones.
 */
export function keepFreeCellsAfterCursor({ univerAPI }: Spreadsheet) {
  function addFreeCellsAfter(cells: readonly Pick<CellChange, 'row' | 'column'>[]): void {
    const workbook = univerAPI.getActiveWorkbook()
    if (!workbook) return
    const sheet = workbook.getActiveSheet()
    const target = { unitId: workbook.getId(), subUnitId: sheet.getSheetId() }
    const size = { rowCount: sheet.getMaxRows(), columnCount: sheet.getMaxColumns() }
    const used = { rowCount: 0, columnCount: 0 }
    for (const { row, column } of cells) {
      used.rowCount = Math.max(used.rowCount, row + 1)
      used.columnCount = Math.max(used.columnCount, column + 1)
    }
    const { rowCount, columnCount } = getSizeWithFreeRoom(used, size)
    // Run Univer's mutations directly, because they create no undo step, unlike its commands. The user should
    // be able to undo typing, but not the growth of the sheet.
    if (rowCount > size.rowCount) {
      univerAPI.syncExecuteCommand(SetWorksheetRowCountMutation.id, { ...target, rowCount })
    }
    if (columnCount > size.columnCount) {
      univerAPI.syncExecuteCommand(SetWorksheetColumnCountMutation.id, { ...target, columnCount })
    }
  }

  univerAPI.addEvent(univerAPI.Event.CommandExecuted, ({ id, params }) => {
    if (id !== SetSelectionsOperation.id) return
    const { selections, type }: ISetSelectionsOperationParams = params
    const cursor = selections.at(-1)?.primary
    // Wait until the user has finished selecting cells, because a new sheet size would cancel the selection.
    if (cursor && type === SelectionMoveType.MOVE_END) {
      addFreeCellsAfter([{ row: cursor.actualRow, column: cursor.actualColumn }])
    }
  })

  return addFreeCellsAfter
}
