import type { CellUpdate, CellValue, Sheet } from '@/api/engine/data-table'

export type Rows = readonly (readonly CellValue[] | undefined)[]

/**
 * Compares the rows of a table before and after a change, and returns the cells that are different. A missing
 * cell counts as an empty cell.
 */
export function findChangedCells(before: Rows, after: Rows): CellUpdate[] {
  const changes: CellUpdate[] = []
  for (let row = 0; row < Math.max(before.length, after.length); row++) {
    const width = Math.max(before[row]?.length ?? 0, after[row]?.length ?? 0)
    for (let col = 0; col < width; col++) {
      const value = after[row]?.[col] ?? null
      if (value !== (before[row]?.[col] ?? null)) changes.push({ row, col, value })
    }
  }
  return changes
}

export const countColumns = (rows: Rows): number =>
  rows.reduce((widest, cells) => Math.max(widest, cells?.length ?? 0), 0)

export function updateSheetCells(sheet: Sheet, updates: CellUpdate[]): void {
  for (const { row, col, value } of updates) {
    while (sheet.data.length <= row) sheet.data.push([])
    const cells = sheet.data[row] ?? []
    while (cells.length < col) cells.push(null)
    cells[col] = value
  }
  sheet.max_row = sheet.data.length
  sheet.max_column = countColumns(sheet.data)
}
