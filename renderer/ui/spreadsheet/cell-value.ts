import type { ICellData, IDocumentData, IStyleData, Nullable } from '@univerjs/presets'
import { formatSpreadsheetDate } from './format-spreadsheet-date'
import type { CellChange } from './workbook'

type Value = CellChange['value']

/**
 * Copied from Univer's `CellValueType`. Importing this enum would load the large library Univer, even if the
 * user only opens or saves a spreadsheet file.
 */
const TEXT_CELL = 1
const NUMBER_CELL = 2
const BOOLEAN_CELL = 3

/**
 * Creates a document of the spreadsheet library Univer for a text of several lines. As a plain string, the
 * text would be displayed on one line.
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
 * Creates a cell for the spreadsheet library Univer. The cell gets an explicit type (`t`), because Univer
 * would otherwise convert the text "007" to the number 7.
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
 * (`p`), in which the lines end with \r.
 */
export const getCellText = ({ v, p }: ICellData) =>
  (v ?? p?.body?.dataStream.replace(/\r\n$/, ''))?.toString().replace(/\r\n?/g, '\n')

/** Highest number of digits that spreadsheet programs can store exactly. */
export const MAX_EXACT_DIGITS = 15

/** Removes rounding errors. For example, 0.1 + 0.2 is 0.30000000000000004 in JavaScript, and becomes 0.3. */
export const removeRoundingError = (number: number): number =>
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
