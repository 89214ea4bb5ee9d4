import type { ICellData, IWorksheetData } from '@univerjs/presets'

type Cells = Pick<Partial<IWorksheetData>, 'cellData'>
type Size = Partial<Pick<IWorksheetData, 'rowCount' | 'columnCount'>>

/** Whole numbers are kept in their order among an object's keys. */
function lengthOf(cells: object): number {
  return Number(Object.keys(cells).at(-1) ?? -1) + 1
}

export const usedSize = ({ cellData = {} }: Cells): Required<Size> => ({
  rowCount: lengthOf(cellData),
  columnCount: Object.values(cellData).reduce<number>(
    (widest, row: object) => Math.max(widest, lengthOf(row)),
    0,
  ),
})

/** In whole steps, since the engine calculates all formulas anew for each new size. */
const withFreeRoom = (used: number, step: number) => (Math.ceil(used / step) + 1) * step

/** The size of a sheet with room after what is used. The engine grows none; by itself it makes 1000 × 20. */
export const sizeFor = (used: Required<Size>, { rowCount = 1000, columnCount = 20 }: Size) => ({
  rowCount: Math.max(rowCount, withFreeRoom(used.rowCount, 100)),
  columnCount: Math.max(columnCount, withFreeRoom(used.columnCount, 10)),
})

const LINE_HEIGHT = 16

/** The rows with texts of several lines: the engine makes room for these only when the user types them. */
export function rowHeightsFor({ cellData = {} }: Cells) {
  return Object.entries(cellData).flatMap(([row, cells]) => {
    const lines = Object.values<ICellData | undefined>(cells).map(
      (cell) => cell?.p?.body?.paragraphs?.length ?? 1,
    )
    const most = lines.reduce((more, count) => Math.max(more, count), 1)
    return most > 1 ? [{ row: Number(row), autoHeight: most * LINE_HEIGHT + 2 }] : []
  })
}
