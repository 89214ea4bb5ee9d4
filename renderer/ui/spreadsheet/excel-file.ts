import { read, utils, write, type CellObject, type WorkBook } from '@e965/xlsx'
import { dateText } from './date-text'
import { readExactly, readOptions } from './exact-workbook'
import { textOf } from './file-text'
import { withAmounts } from './text-columns'
import type { CellChange, SheetRows } from './workbook'

/**
 * Matches a line whose first field ends with a tab. In a comma-separated text, a comma follows a tab at the end of a
 * field.
 */
const TAB_SEPARATED = /^("[^"]*"|[^,"\r\n]+)\t[^,\r\n]/m

function readText(text: string): WorkBook {
  // Without FS, the library chooses the most frequent separator, which may be the comma in 125,000,000.00.
  const FS = TAB_SEPARATED.test(text) ? '\t' : undefined
  return read(text, { ...readOptions, type: 'string', FS })
}

/** By so many days the dates of some workbooks begin later. */
const DAYS_TO_1904 = 1462

/** The first bytes of xlsx, of xls, and of the xls without a container that old programs export. */
const WORKBOOK_MARKS = [[0x50, 0x4b, 0x03], [0xd0, 0xcf, 0x11], ...[0, 2, 4, 8].map((kind) => [0x09, kind])]

function valueIn({ t, v, w, z }: CellObject, dayOffset: number): CellChange['value'] {
  if (t === 'e') return w ?? null
  if (typeof v === 'number') return dateText(v, String(z ?? ''), dayOffset) ?? v
  return v instanceof Date ? v.toISOString() : (v ?? null)
}

/** Reads xlsx and xls files. */
export async function readExcel(file: File): Promise<SheetRows[]> {
  const bytes = new Uint8Array(await file.arrayBuffer())
  // The library takes any other bytes for a text. That suits xls alone, under which many programs export HTML.
  const isWorkbook = WORKBOOK_MARKS.some((mark) => mark.every((byte, index) => bytes[index] === byte))
  if (!bytes.length || (!isWorkbook && !/\.xls$/i.test(file.name))) throw new Error('Not a workbook')
  const { SheetNames, Sheets, Workbook } = isWorkbook ? readExactly(bytes) : readText(textOf(bytes))
  const dayOffset = Workbook?.WBProps?.date1904 ? DAYS_TO_1904 : 0
  return SheetNames.map((name) => {
    const cells: CellObject[][] = Sheets[name]?.['!data'] ?? []
    const rows = Array.from(cells, (row = []) => row.map((cell) => valueIn(cell, dayOffset)))
    // Of a text and of HTML the library doesn't tell which cells are numbers.
    return { name, rows: Workbook ? rows : withAmounts(rows) }
  })
}

export function writeExcel(sheets: SheetRows[]): Uint8Array<ArrayBuffer> {
  const book = utils.book_new()
  for (const { name, rows } of sheets) utils.book_append_sheet(book, utils.aoa_to_sheet(rows), name)
  const bytes: ArrayBuffer = write(book, { type: 'array', bookType: 'xlsx', compression: true })
  return new Uint8Array(bytes)
}
