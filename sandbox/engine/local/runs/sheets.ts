/*
 * Looks up the sheets of a robot's data table and writes single cells, growing a sheet just far
 * enough to hold the cell.
 */
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Sheet } from '../../state/rows/data-table'
import type { State } from '../../state/state'

/** The maximum size of a sheet in an Excel file. */
const MAX_ROWS = 1_048_576
const MAX_COLUMNS = 16_384

export function getSheets({ dataTables }: State, robotId: string): Sheet[] {
  return dataTables.has(robotId) ? dataTables.get(robotId).sheets : [{ name: 'Sheet1', data: [] }]
}

export function writeCell({ data }: Sheet, row: number, column: number, value: unknown): void {
  if (row >= MAX_ROWS || column >= MAX_COLUMNS) {
    throw new Failure(t('单元格超出了表格的范围', 'This cell lies outside the sheet.'))
  }
  // In an empty sheet, writing to row 2, column 1 leaves rows 0 and 1 as `[]` and makes row 2
  // `[null, value]`.
  while (data.length <= row) data.push([])
  const cells = data[row]!
  while (cells.length <= column) cells.push(null)
  cells[column] = value
}
