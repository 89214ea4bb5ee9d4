import { valueOfText } from './typed-value'
import type { CellChange } from './workbook'

type Value = CellChange['value']

const PERCENTAGE_DATE_OR_TIME = /[%％/:：]/
const DATE_WITH_POINTS = /\b((19|20)?\d\d\.\d\d?\.\d\d?|\d\d?\.\d\d?\.(19|20)?\d\d)\b/
/** Such as 31 - 60, ¥5-¥10, 65+, 2025-01 and 0571-88888888. */
const SPAN = /\d[\s\p{Sc}]*[\p{Pd}~～]+[\s\p{Sc}]*\d|\+$/u

/**
 * What stands above or beside numbers and tells nothing about them: words, above all, and what Excel has made of an
 * account's number, such as 6.22202E+18.
 */
const isAside = (text: string) =>
  !/\d/.test(text) ||
  /\p{L}/u.test(text.replace(/\d(E|e[-+]?)\d/, '')) ||
  [PERCENTAGE_DATE_OR_TIME, DATE_WITH_POINTS, SPAN].some((pattern) => pattern.test(text))

/** No code has a comma, a point, a currency sign, any kind of minus at one end, or an exponent as in 1e+05. */
const isAmount = (text: string) => /[.,，\p{Sc}]|^[\p{Pd}−▲△]|[\p{Pd}−]$|\de\+/u.test(text)

/** Such as 2026.10, which would become 2026.1. A year may stand among them. */
const isMonth = (text: string) => /^(19|20)\d\d(\.(0?[1-9]|1[0-2]))?$/.test(text)

const isPlainNumber = (text: string) => /^(0|[1-9]\d{0,9})$/.test(text)

/** Headings such as >90, <18, ≥60 and 1#. */
const HEADING_WITH_SIGN = /^[<>≤≥＜＞]=?\s*\d+$|^\d+#$/

/** Three consecutive months, days or hours. At least one starts with 0, because 10,11,12 may be amounts. */
const PERIODS =
  /(^|,)(00,01,02|01,02,03|02,03,04|03,04,05|04,05,06|05,06,07|06,07,08|07,08,09|08,09,10|09,10,11|11,12,01|12,01,02)(,|$)/

/** Whether the row has headings such as 08, 09, 10. They may also look like 008 or 08.2025. */
function hasPeriods(cells: Value[]): boolean {
  const fields = cells.filter(Boolean).join()
  return PERIODS.test(fields.replace(/\s|\b0(?=\d\d\b)|\.20\d\d\b/g, ''))
}

/** Beside amounts, +50 is one, too; telephones are longer. Chinese input methods type the full-width brackets. */
const amountIn = (text: string) =>
  valueOfText(text.replace(/^\+\s*(?=\d{1,9}$)/, '').replace(/^（(.+)）$/, '($1)'))

/** A column counts whole or not at all: half a sum would look right. */
function withNumbers(column: Value[]): Value[] {
  const texts = column.map((value) => String(value).trim())
  const fields = texts.map((text) => (isAside(text) ? '' : text))
  const told = fields.filter(Boolean)
  // Only the first number of a column, apart from years, can be a heading. Further down, <5 is data.
  const first = told.findIndex((text) => !isMonth(text))
  if (HEADING_WITH_SIGN.test(told[first] ?? '')) told.splice(first, 1)
  const isOfCodes = told.some(isAmount) ? told.every(isMonth) : !told.every(isPlainNumber)
  if (isOfCodes) return column
  const values = fields.map((text) => text && amountIn(text))
  if (fields.some((text, row) => isAmount(text) && typeof values[row] !== 'number')) return column
  return column.map((value, row) => (typeof values[row] === 'number' ? values[row] : value))
}

/** The rows of a text file with its numbers. */
export function withAmounts(rows: Value[][]): Value[][] {
  const columns: Value[][] = []
  rows.forEach((cells, row) => {
    // Headings such as 08 or 08.2025 stay texts and don't influence their columns.
    const ignored = row < 10 && hasPeriods(cells) ? /^\s*0\d|\.20\d\d\s*$/ : undefined
    cells.forEach((value, column) =>
      (columns[column] ??= []).push(ignored?.test(String(value)) ? null : value),
    )
  })
  const read = columns.map((column) => withNumbers(column).values())
  return rows.map((cells) => cells.map((value, column) => read[column]!.next().value ?? value))
}
