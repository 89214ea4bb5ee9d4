import type { ICellData, IWorksheetData } from '@univerjs/presets'

type SizedCells = Partial<Pick<IWorksheetData, 'cellData' | 'rowCount' | 'columnCount'>>

/** Whole numbers are kept in their order among an object's keys. */
function lengthOf(cells: object): number {
  return Number(Object.keys(cells).at(-1) ?? -1) + 1
}

/** The size that a sheet needs for its cells, since the engine doesn't grow one; by itself it makes 1000 × 20. */
export function sizeFor({ cellData = {}, rowCount = 1000, columnCount = 20 }: SizedCells) {
  return {
    rowCount: Math.max(rowCount, lengthOf(cellData)),
    columnCount: Object.values(cellData).reduce<number>(
      (widest, row: object) => Math.max(widest, lengthOf(row)),
      columnCount,
    ),
  }
}

const LINE_HEIGHT = 16

/** The rows with texts of several lines: the engine makes room for these only when the user types them. */
export function rowHeightsFor({ cellData = {} }: SizedCells) {
  return Object.entries(cellData).flatMap(([row, cells]) => {
    const lines = Object.values<ICellData | undefined>(cells).map(
      (cell) => cell?.p?.body?.paragraphs?.length ?? 1,
    )
    const most = lines.reduce((more, count) => Math.max(more, count), 1)
    return most > 1 ? [{ row: Number(row), autoHeight: most * LINE_HEIGHT + 2 }] : []
  })
}
