import {
  SelectionMoveType,
  SetSelectionsOperation,
  SetWorksheetColumnCountMutation,
  SetWorksheetRowCountMutation,
  type ISetSelectionsOperationParams,
} from '@univerjs/preset-sheets-core'
import type { Engine } from './engine'
import { sizeFor } from './sheet-size'
import type { CellChange } from './workbook'

/** Keeps free rows and columns after the cursor. Answers a way to have them after other cells too. */
export function keepFreeRoom({ univerAPI }: Engine) {
  function makeRoomAfter(cells: readonly Pick<CellChange, 'row' | 'column'>[]): void {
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
    const { rowCount, columnCount } = sizeFor(used, size)
    // Past the history, since Undo is for what the user has done.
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
    // A new size would end a selection that the mouse has begun.
    if (cursor && type === SelectionMoveType.MOVE_END) {
      makeRoomAfter([{ row: cursor.actualRow, column: cursor.actualColumn }])
    }
  })

  return makeRoomAfter
}
