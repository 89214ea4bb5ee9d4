import type { ICellData, IWorksheetData } from '@univerjs/presets'

type Cells = Pick<Partial<IWorksheetData>, 'cellData'>
type Size = Partial<Pick<IWorksheetData, 'rowCount' | 'columnCount'>>

/**
 * Returns the highest row or column index plus 1. The keys of `cells` are these indexes. JavaScript sorts
 * numeric keys, so the last key is the highest.
 */
function getLength(cells: object): number {
  return Number(Object.keys(cells).at(-1) ?? -1) + 1
}

export const getUsedSize = ({ cellData = {} }: Cells): Required<Size> => ({
  rowCount: getLength(cellData),
  columnCount: Object.values(cellData).reduce<number>(
    (widest, row: object) => Math.max(widest, getLength(row)),
    0,
  ),
})

/**
 * Returns the number of rows or columns for a sheet in which `used` of them are filled. The result is a
 * multiple of `step`, with at least `step` free rows or columns. So it rarely changes, which is important
 * because Univer recalculates all formulas after each change of the size.
 */
const addFreeRoom = (used: number, step: number) => (Math.ceil(used / step) + 1) * step

/**
 * Returns a sheet size with free rows and columns after the used cells, because Univer doesn't enlarge sheets
 * when the user needs more space. By default, a sheet has 1000 rows and 20 columns.
 */
export const getSizeWithFreeRoom = (used: Required<Size>, { rowCount = 1000, columnCount = 20 }: Size) => ({
  rowCount: Math.max(rowCount, addFreeRoom(used.rowCount, 100)),
  columnCount: Math.max(columnCount, addFreeRoom(used.columnCount, 10)),
})

const LINE_HEIGHT = 16

/**
 * Returns the heights of the rows that contain a text of several lines. Univer only adjusts the height when
 * the user types such a text, but not when it is loaded.
 */
export function getMultilineRowHeights({ cellData = {} }: Cells) {
  return Object.entries(cellData).flatMap(([row, cells]) => {
    const lines = Object.values<ICellData | undefined>(cells).map(
      (cell) => cell?.p?.body?.paragraphs?.length ?? 1,
    )
    const most = lines.reduce((more, count) => Math.max(more, count), 1)
    return most > 1 ? [{ row: Number(row), autoHeight: most * LINE_HEIGHT + 2 }] : []
  })
}
