import type { ICellData, IDocumentData, IStyleData, Nullable } from '@univerjs/presets'
import { formatSpreadsheetDate } from './format-spreadsheet-date'
import type { CellChange } from './workbook'

type Value = CellChange['value']

/**
 * Values of Univer's `CellValueType`. Importing this enum would load all of Univer together with the
 * functions for spreadsheet files.
 */
const TEXT_CELL = 1
const NUMBER_CELL = 2
const BOOLEAN_CELL = 3

/**
 * Creates a Univer document for a text of several lines. Univer would display a plain string on one line, and
 * join its lines when the user edits the cell.
 */
function createMultilineDocument(text: string): IDocumentData {
  const dataStream = `${text.replace(/\r?\n/g, '\r')}\r\n`
  const paragraphs = Array.from(dataStream.matchAll(/\r/g), ({ index }) => ({
    startIndex: index,
    paragraphId: `line-${index}`,
  }))
  return { id: 'lines', documentStyle: {}, body: { dataStream, paragraphs } }
}

/**
 * Creates a Univer cell for a value. The cell has an explicit type, because Univer would otherwise convert
 * the text "007" to a number.
 */
export function createCell(value: Value): ICellData {
  if (value === null) return { v: null }
  if (typeof value === 'string') {
    return /[\r\n]/.test(value)
      ? { v: null, t: TEXT_CELL, p: createMultilineDocument(value) }
      : { v: value, t: TEXT_CELL }
  }
  return { v: value, t: typeof value === 'number' ? NUMBER_CELL : BOOLEAN_CELL }
}

/**
 * Returns the text of a cell, with \n between its lines. Univer stores a text of several lines as a document
 * (`p`), which has \r after each line and \n at the end. Pasted texts may also contain \r.
 */
export const getCellText = ({ v, p }: ICellData) =>
  (v ?? p?.body?.dataStream.replace(/\r\n$/, ''))?.toString().replace(/\r\n?/g, '\n')

/** Spreadsheet programs can't store numbers with more digits exactly. */
export const MAX_EXACT_DIGITS = 15

/**
 * Removes rounding errors: 0.1 + 0.2 is 0.30000000000000004, which becomes 0.3. Whole numbers have no such
 * errors.
 */
export const removeRoundingError = (number: number) =>
  Number.isInteger(number) ? number : Number(number.toPrecision(MAX_EXACT_DIGITS))

export function getCellValue(cell: ICellData, getStyle: (id: string) => Nullable<IStyleData>): Value {
  const { v, t, s } = cell
  if (t === BOOLEAN_CELL || typeof v === 'boolean') return Boolean(Number(v))
  if (typeof v === 'number') {
    return (
      formatSpreadsheetDate(v, (typeof s === 'string' ? getStyle(s) : s)?.n?.pattern) ??
      removeRoundingError(v)
    )
  }
  return getCellText(cell) || null
}
