import { read, utils, write, type CellObject, type WorkBook } from '@e965/xlsx'
import { countBy, maxBy, sumBy } from 'es-toolkit'
import { parseCsv } from './csv'
import { formatSpreadsheetDate } from './format-spreadsheet-date'
import { readWorkbookWithLongNumbers, workbookReadOptions } from './read-workbook-with-long-numbers'
import { decodeText } from './decode-text'
import { convertAmountsToNumbers } from './convert-amount-columns'
import type { CellChange, SheetRows } from './workbook'

/**
 * Matches a character that may separate fields. A comma before a space usually belongs to a sentence, and a
 * comma between two digits to an amount.
 */
const POSSIBLE_SEPARATOR = /[;|\t]|,(?! |(?<=\d,)\d)/

/**
 * Returns whether a field contains no other separator, as in most tables. Ignores tabs at its ends: some
 * programs write them next to codes, so that Excel doesn't convert the codes.
 */
const hasNoOtherSeparator = (field: string) => !POSSIBLE_SEPARATOR.test(field.trim())

/**
 * Rates how regular the table is that results if the given character separates the fields. The rating is high
 * if most rows have the same number of fields, and very few fields contain another separator.
 */
function rateSeparator(text: string, separator: string): number {
  const rows = parseCsv(text, separator)
  const fields = rows.flat()
  const rowsByLength = Object.entries(countBy(rows, (row) => row.length))
  // A row with a single field counts as 0, because the character doesn't occur in it.
  const regularity =
    sumBy(rowsByLength, ([length, count]) => count * (1 - 1 / Number(length))) / rowsByLength.length
  return regularity * (fields.filter(hasNoOtherSeparator).length / fields.length) ** 3
}

/** Returns the character that separates the fields of a text. The first lines are enough to find it. */
function findSeparator(text: string): string | undefined {
  const firstLines = text.split(/[\r\n]+/, 1000).join('\n')
  return maxBy(['\t', ',', ';', '|'], (separator) => rateSeparator(firstLines, separator))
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
