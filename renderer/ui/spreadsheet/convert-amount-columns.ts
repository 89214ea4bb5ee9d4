import { parseCellText } from './parse-cell-text'
import type { CellChange } from './workbook'

type Value = CellChange['value']

const PERCENTAGE_DATE_OR_TIME = /[%％/:：]/
const DATE_WITH_POINTS = /\b((19|20)?\d\d\.\d\d?\.\d\d?|\d\d?\.\d\d?\.(19|20)?\d\d)\b/
/** Matches ranges such as 31 - 60, ¥5-¥10 and 65+, and codes such as 2025-01 and 0571-88888888. */
const SPAN = /\d[\s\p{Sc}]*[\p{Pd}~～]+[\s\p{Sc}]*\d|\+$/u

/**
 * Returns whether to ignore a text when deciding if its column contains amounts, such as 1,234.50, or codes.
 * This is true for words, dates, ranges, and account numbers that Excel has shortened to 6.22202E+18.
 */
const isNeutral = (text: string) =>
  !/\d/.test(text) ||
  /\p{L}/u.test(text.replace(/\d(E|e[-+]?)\d/, '')) ||
  [PERCENTAGE_DATE_OR_TIME, DATE_WITH_POINTS, SPAN].some((pattern) => pattern.test(text))

/**
 * Returns whether a text is certainly an amount, and not a code, such as a product number. Only amounts
 * contain a comma, a point, a currency sign, a minus at the beginning or end, or an exponent as in 1e+05.
 */
const isAmount = (text: string) => /[.,，\p{Sc}]|^[\p{Pd}−▲△]|[\p{Pd}−]$|\de\+/u.test(text)

/**
 * Returns whether a text is a month such as 2026.10, which would become 2026.1 as a number. Also returns true
 * for a year alone, because a column of months may also contain years.
 */
const isMonth = (text: string) => /^(19|20)\d\d(\.(0?[1-9]|1[0-2]))?$/.test(text)

const isPlainNumber = (text: string) => /^(0|[1-9]\d{0,9})$/.test(text)

/** Matches the numbers of machines, shifts or rooms in column headings, such as 1#. */
const NUMBER_WITH_HASH = /^\d+#$/

/** Matches column headings such as >90, <18, ≥60 and 1#. */
const HEADING_WITH_SIGN = /^[<>≤≥＜＞]=?\s*\d+$|^\d+#$/

/**
 * Matches the column headings of three consecutive months, days or hours, such as 01,02,03. At least one of
 * them has to begin with 0, because 10,11,12 could also be amounts.
 */
const PERIODS =
  /(^|,)(00,01,02|01,02,03|02,03,04|03,04,05|04,05,06|05,06,07|06,07,08|07,08,09|08,09,10|09,10,11|11,12,01|12,01,02)(,|$)/

/**
 * Returns whether a row contains the column headings of consecutive months, days or hours, such as 08, 09,
 * 10. Also recognises the forms 008 and 08.2025.
 */
function hasPeriods(cells: Value[]): boolean {
  const fields = cells.filter(Boolean).join()
  return PERIODS.test(fields.replace(/\s|\b0(?=\d\d\b)|\.20\d\d\b/g, ''))
}

/**
 * Returns whether a row contains at least three whole numbers, apart from years. Titles usually have fewer.
 * Below the first row of this kind, consecutive numbers are values, and no column headings.
 */
const hasSeveralNumbers = (cells: Value[]) =>
  cells.map(String).filter((text) => /^\s*\d+\s*$/.test(text) && !isMonth(text.trim())).length > 2

/**
 * Parses a text in a column of amounts. In such a column, +50 is a number, unless it is as long as a phone
 * number. Brackets stand for a negative amount, as in (40). The full-width brackets of Chinese input methods
 * are accepted, too.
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
  // Ignore a column heading such as >90. It is the first text in the column, apart from years or months above
  // it. Further down, a text such as <5 is a value.
  const first = entries.findIndex((text) => !isMonth(text))
  if (HEADING_WITH_SIGN.test(entries[first] ?? '')) entries.splice(first, 1)
  const hasCodes = entries.some(isAmount) ? entries.every(isMonth) : !entries.every(isPlainNumber)
  if (hasCodes) return column
  const values = fields.map((text) => text && parseAmount(text))
  if (fields.some((text, row) => isAmount(text) && typeof values[row] !== 'number')) return column
  return column.map((value, row) => (typeof values[row] === 'number' ? values[row] : value))
}

/**
 * Converts texts such as "1,234.50" to numbers, but only in columns that contain amounts. This is needed for
 * CSV and other text files, in which all values are texts.
 */
export function convertAmountsToNumbers(rows: Value[][]): Value[][] {
  const columns: Value[][] = []
  const firstNumbers = rows.findIndex(hasSeveralNumbers)
  rows.forEach((cells, row) => {
    // Column headings such as 08 or 08.2025 stay texts. They also must not influence whether the values below
    // them are converted.
    const isAboveNumbers = firstNumbers < 0 || row <= firstNumbers
    const hasNumbersWithHash = cells.filter((value) => NUMBER_WITH_HASH.test(String(value).trim())).length > 1
    const headings = hasPeriods(cells)
      ? /^\s*0\d|\.20\d\d\s*$/
      : hasNumbersWithHash
        ? NUMBER_WITH_HASH
        : undefined
    const ignored = isAboveNumbers ? headings : undefined
    cells.forEach((value, column) =>
      (columns[column] ??= []).push(ignored?.test(String(value).trim()) ? null : value),
    )
  })
  const convertedColumns = columns.map((column) => convertColumn(column).values())
  return rows.map((cells) => cells.map((value, column) => convertedColumns[column]!.next().value ?? value))
}
