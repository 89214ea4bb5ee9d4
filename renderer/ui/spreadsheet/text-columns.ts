import { valueOfText } from './typed-value'
import type { CellChange } from './workbook'

type Value = CellChange['value']

const PERCENTAGE_DATE_OR_TIME = /[%％/:：]/
const DATE_WITH_POINTS = /\b((19|20)?\d\d\.\d\d?\.\d\d?|\d\d?\.\d\d?\.(19|20)?\d\d)\b/
/** Such as 31 - 60, 65+, 2025-01 and 0571-88888888. */
const SPAN = /\d\s*[\p{Pd}~～]+\s*\d|\+$/u

/**
 * What stands above or beside numbers and tells nothing about them: words, above all, and what Excel has made of an
 * account's number, such as 6.22202E+18.
 */
const isAside = (text: string) =>
  !/\d/.test(text) ||
  /\p{L}/u.test(text.replace(/\d(E|e[-+]?)\d/, '')) ||
  [PERCENTAGE_DATE_OR_TIME, DATE_WITH_POINTS, SPAN].some((pattern) => pattern.test(text))

/** No code has a comma, a point, a currency sign, or any kind of minus at one end. */
const isAmount = (text: string) => /[.,，\p{Sc}]|^[\p{Pd}−▲△]|[\p{Pd}−]$/u.test(text)

/** Such as 2026.10, which would become 2026.1. A year may stand among them. */
const isMonth = (text: string) => /^(19|20)\d\d(\.(0?[1-9]|1[0-2]))?$/.test(text)

/** Beside amounts, +50 is one, too. Telephones are longer. */
const amountIn = (text: string) => valueOfText(text.replace(/^\+(?=\d{1,9}$)/, ''))

function holdsNumbers(column: string[]): boolean {
  const fields = column.filter((text) => !isAside(text))
  const amounts = fields.filter(isAmount)
  if (!amounts.length) return fields.every((text) => /^(0|[1-9]\d{0,9})$/.test(text))
  return !fields.every(isMonth) && amounts.every((text) => typeof amountIn(text) === 'number')
}

/** The rows of a text file with its numbers. Each column counts whole or not at all: half a sum would look right. */
export function withAmounts(rows: Value[][]): Value[][] {
  const columns: string[][] = []
  for (const row of rows) row.forEach((value, column) => (columns[column] ??= []).push(String(value).trim()))
  const areNumbers = columns.map(holdsNumbers)

  function read(value: Value, column: number): Value {
    const text = String(value).trim()
    const amount = areNumbers[column] && !isAside(text) && amountIn(text)
    return typeof amount === 'number' ? amount : value
  }
  return rows.map((row) => row.map(read))
}
