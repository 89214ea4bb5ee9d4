import { read, utils, write, type CellObject, type WorkBook } from '@e965/xlsx'
import { maxBy } from 'es-toolkit'
import { formatSpreadsheetDate } from './format-spreadsheet-date'
import { readWorkbookWithLongNumbers, workbookReadOptions } from './read-workbook-with-long-numbers'
import { decodeText } from './decode-text'
import { convertAmountsToNumbers } from './convert-amount-columns'
import type { CellChange, SheetRows } from './workbook'

/**
 * Returns the character that separates the fields of a text: the one that most lines contain. The library
 * would choose the most frequent one, which could be the comma in amounts such as 125,000,000.00.
 */
function findSeparator(text: string): string | undefined {
  // Ignore tabs beside commas. Some programs write them next to codes, so that Excel doesn't convert the
  // codes.
  const lines = text
    .replace(/"[^"]*"/g, 'quoted')
    .replace(/(?<=,)\t|\t(?=,)/g, '')
    .split('\n')
  const countLines = (separator: string) => lines.filter((line) => line.includes(separator)).length
  const separator = maxBy(['\t', '|', ';', ','], countLines)
  return separator && countLines(separator) ? separator : undefined
}

/**
 * Difference in days between the two ways in which workbooks store dates: as days since 1900, or as days
 * since 1904.
 */
const DAYS_TO_1904 = 1462

/**
 * The first bytes of files in the formats xlsx and xls, and in an older variant of xls, which some programs
 * still export.
 */
const WORKBOOK_SIGNATURES = [
  [0x50, 0x4b, 0x03],
  [0xd0, 0xcf, 0x11],
  ...[0, 2, 4, 8].map((kind) => [0x09, kind]),
]

function getExcelCellValue({ t, v, w, z }: CellObject, dayOffset: number): CellChange['value'] {
  if (t === 'e') return w ?? null
  if (typeof v === 'number') return formatSpreadsheetDate(v, String(z ?? ''), dayOffset) ?? v
  return v instanceof Date ? v.toISOString() : (v ?? null)
}

const readText = (text: string): WorkBook =>
  read(text, { ...workbookReadOptions, type: 'string', FS: findSeparator(text) })

/** Reads the sheets of an xlsx or xls file. */
export async function readExcelFile(file: File): Promise<SheetRows[]> {
  const bytes = new Uint8Array(await file.arrayBuffer())
  // Reject files that aren't workbooks, because the library would read any file as text. Files with the
  // extension .xls are allowed, because many programs export HTML or text with this extension.
  const isWorkbook = WORKBOOK_SIGNATURES.some((mark) => mark.every((byte, index) => bytes[index] === byte))
  if (!bytes.length || (!isWorkbook && !/\.xls$/i.test(file.name))) throw new Error('Not a workbook')
  const { SheetNames, Sheets, Workbook } = isWorkbook
    ? readWorkbookWithLongNumbers(bytes)
    : readText(decodeText(bytes))
  const dayOffset = Workbook?.WBProps?.date1904 ? DAYS_TO_1904 : 0
  return SheetNames.map((name) => {
    const cells: CellObject[][] = Sheets[name]?.['!data'] ?? []
    const rows = Array.from(cells, (row = []) => row.map((cell) => getExcelCellValue(cell, dayOffset)))
    // For text and HTML files, `Workbook` is undefined, and all cells contain texts. So convert the amounts
    // to numbers.
    return { name, rows: Workbook ? rows : convertAmountsToNumbers(rows) }
  })
}

export function createExcelFile(sheets: SheetRows[]): Uint8Array<ArrayBuffer> {
  const book = utils.book_new()
  for (const { name, rows } of sheets) utils.book_append_sheet(book, utils.aoa_to_sheet(rows), name)
  const bytes: ArrayBuffer = write(book, { type: 'array', bookType: 'xlsx', compression: true })
  return new Uint8Array(bytes)
}
