import { parseCellText } from './parse-cell-text'
import type { CellChange } from './workbook'

type Value = CellChange['value']

const PERCENTAGE_DATE_OR_TIME = /[%％/:：]/
const DATE_WITH_POINTS = /\b((19|20)?\d\d\.\d\d?\.\d\d?|\d\d?\.\d\d?\.(19|20)?\d\d)\b/
/** Matches ranges and codes such as 31 - 60, ¥5-¥10, 65+, 2025-01 and 0571-88888888. */
const SPAN = /\d[\s\p{Sc}]*[\p{Pd}~～]+[\s\p{Sc}]*\d|\+$/u

/**
 * Whether a text is ignored when the function below decides if a column contains amounts. Such texts are
 * words, dates, ranges, and account numbers that Excel has shortened, such as 6.22202E+18.
 */
const isNeutral = (text: string) =>
  !/\d/.test(text) ||
  /\p{L}/u.test(text.replace(/\d(E|e[-+]?)\d/, '')) ||
  [PERCENTAGE_DATE_OR_TIME, DATE_WITH_POINTS, SPAN].some((pattern) => pattern.test(text))

/**
 * Whether a text must be an amount. Codes, such as product numbers, never contain a comma, a point, a
 * currency sign, a minus at the beginning or end, or an exponent as in 1e+05.
 */
const isAmount = (text: string) => /[.,，\p{Sc}]|^[\p{Pd}−▲△]|[\p{Pd}−]$|\de\+/u.test(text)

/**
 * Whether a text is a month such as 2026.10, which would become 2026.1 as a number. Also true for a year
 * alone, because a column of months may contain years.
 */
const isMonth = (text: string) => /^(19|20)\d\d(\.(0?[1-9]|1[0-2]))?$/.test(text)

const isPlainNumber = (text: string) => /^(0|[1-9]\d{0,9})$/.test(text)

/** Matches headings such as >90, <18, ≥60 and 1#. */
const HEADING_WITH_SIGN = /^[<>≤≥＜＞]=?\s*\d+$|^\d+#$/

/**
 * Matches three consecutive months, days or hours, such as 01,02,03. At least one of them has to begin with
 * 0, because 10,11,12 could also be amounts.
 */
const PERIODS =
  /(^|,)(00,01,02|01,02,03|02,03,04|03,04,05|04,05,06|05,06,07|06,07,08|07,08,09|08,09,10|09,10,11|11,12,01|12,01,02)(,|$)/

/**
 * Whether a row contains headings for months, days or hours, such as 08, 09, 10. Also recognises the forms
 * 008 and 08.2025.
 */
function hasPeriods(cells: Value[]): boolean {
  const fields = cells.filter(Boolean).join()
  return PERIODS.test(fields.replace(/\s|\b0(?=\d\d\b)|\.20\d\d\b/g, ''))
}

/**
 * Parses a text in a column of amounts. In such a column, +50 is an amount too, but a number with the length
 * of a phone number isn't. Chinese input methods type full-width brackets, as in （40）.
 */
const parseAmount = (text: string) =>
  parseCellText(text.replace(/^\+\s*(?=\d{1,9}$)/, '').replace(/^（(.+)）$/, '($1)'))

/**
 * Converts the amounts of a column to numbers, but only if this is possible for all of them. If some amounts
 * stayed texts, a sum of the column would be wrong without anybody noticing.
 */
function convertColumn(column: Value[]): Value[] {
  const texts = column.map((value) => String(value).trim())
  const fields = texts.map((text) => (isNeutral(text) ? '' : text))
  const entries = fields.filter(Boolean)
  // Ignore a heading such as >90. It can only be the first entry, or follow a year. Further down, a text such
  // as <5 is data.
  const first = entries.findIndex((text) => !isMonth(text))
  if (HEADING_WITH_SIGN.test(entries[first] ?? '')) entries.splice(first, 1)
  const hasCodes = entries.some(isAmount) ? entries.every(isMonth) : !entries.every(isPlainNumber)
  if (hasCodes) return column
  const values = fields.map((text) => text && parseAmount(text))
  if (fields.some((text, row) => isAmount(text) && typeof values[row] !== 'number')) return column
  return column.map((value, row) => (typeof values[row] === 'number' ? values[row] : value))
}

/**
 * Finds the columns of a text file that contain amounts, and converts these amounts from texts to numbers.
 */
export function convertAmountColumns(rows: Value[][]): Value[][] {
  const columns: Value[][] = []
  rows.forEach((cells, row) => {
    // Headings such as 08 or 08.2025 stay texts, and don't influence whether their columns are converted.
    const ignored = row < 10 && hasPeriods(cells) ? /^\s*0\d|\.20\d\d\s*$/ : undefined
    cells.forEach((value, column) =>
      (columns[column] ??= []).push(ignored?.test(String(value)) ? null : value),
    )
  })
  const convertedColumns = columns.map((column) => convertColumn(column).values())
  return rows.map((cells) => cells.map((value, column) => convertedColumns[column]!.next().value ?? value))
}
