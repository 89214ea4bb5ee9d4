import { read, utils, write, type CellObject, type WorkBook } from '@e965/xlsx'
import { maxBy } from 'es-toolkit'
import { formatSpreadsheetDate } from './format-spreadsheet-date'
import { readWorkbookWithLongNumbers, workbookReadOptions } from './read-workbook-with-long-numbers'
import { decodeText } from './decode-text'
import { convertAmountsToNumbers } from './convert-amount-columns'
import type { CellChange, SheetRows } from './workbook'

/**
 * Matches a tab between two fields. Ignores tabs beside commas and at the ends of a line: some programs write
 * them next to codes, so that Excel doesn't convert the codes.
 */
const TAB_BETWEEN_FIELDS = /[^,\t]\t+[^,\s]/

/** Returns the character that separates the fields of a text. */
function findSeparator(text: string): string | undefined {
  const unquoted = text.replace(/"[^"]*"/g, 'quoted')
  const lines = unquoted.split('\n')
  // The comma in amounts such as 125,000,000.00 can be more frequent than the tabs, so compare the numbers of
  // lines. Ignore commas before a space, because they belong to a sentence or title.
  const tabbedLines = lines.filter((line) => TAB_BETWEEN_FIELDS.test(line))
  const otherLines = lines.filter((line) => !line.includes('\t') && /[,;|]\S/.test(line))
  if (tabbedLines.length > 0 && tabbedLines.length >= otherLines.length) return '\t'
  return maxBy([',', ';', '|'], (separator) => unquoted.split(separator).length)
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
