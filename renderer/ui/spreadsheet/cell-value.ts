import type { ICellData, IDocumentData, IStyleData, Nullable } from '@univerjs/presets'
import { dateText } from './date-text'
import type { CellChange } from './workbook'

type Value = CellChange['value']

/** The engine's kinds of cells; its own names for them would load it along with the file helpers. */
const TEXT_CELL = 1
const NUMBER_CELL = 2
const BOOLEAN_CELL = 3

/** The engine shows a plain value on one line, and runs its lines together when the cell is edited. */
function documentOf(text: string): IDocumentData {
  const dataStream = `${text.replace(/\r?\n/g, '\r')}\r\n`
  const paragraphs = Array.from(dataStream.matchAll(/\r/g), ({ index }) => ({
    startIndex: index,
    paragraphId: `line-${index}`,
  }))
  return { id: 'lines', documentStyle: {}, body: { dataStream, paragraphs } }
}

/** With its kind, or the engine would take "007" for a number. */
export function cellOf(value: Value): ICellData {
  if (value === null) return { v: null }
  if (typeof value === 'string') {
    return /[\r\n]/.test(value) ? { v: null, t: TEXT_CELL, p: documentOf(value) } : { v: value, t: TEXT_CELL }
  }
  return { v: value, t: typeof value === 'number' ? NUMBER_CELL : BOOLEAN_CELL }
}

/** A text of several lines is a document, whose lines end in \r and which ends in \n; a pasted one has \r too. */
export const textIn = ({ v, p }: ICellData) =>
  (v ?? p?.body?.dataStream.replace(/\r\n$/, ''))?.toString().replace(/\r\n?/g, '\n')

/** No spreadsheet holds a number of more digits exactly. */
export const MOST_DIGITS = 15

/** Without the last digits of sums, such as 0.30000000000000004. Whole numbers have none of these. */
export const withoutNoise = (number: number) =>
  Number.isInteger(number) ? number : Number(number.toPrecision(MOST_DIGITS))

export function valueOf(cell: ICellData, styleOf: (id: string) => Nullable<IStyleData>): Value {
  const { v, t, s } = cell
  if (t === BOOLEAN_CELL || typeof v === 'boolean') return Boolean(Number(v))
  if (typeof v === 'number') {
    return dateText(v, (typeof s === 'string' ? styleOf(s) : s)?.n?.pattern) ?? withoutNoise(v)
  }
  return textIn(cell) || null
}
