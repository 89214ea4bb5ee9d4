import { CellValueType, getNumfmtParseValueFilter, type ICellData } from '@univerjs/presets'
import { createCell, MAX_EXACT_DIGITS, removeRoundingError } from './cell-value'
import { formatSpreadsheetDate } from './format-spreadsheet-date'
import type { CellChange } from './workbook'

/**
 * Whether a text would look different as a number, such as 0571, +86 138…, 1E5 or an identity number. Also
 * true for 0,500, where the comma is a decimal separator.
 *
 * Numbers that a program has written, such as 1e-05 and 1e+05, are no codes. But from 1e+15 on, the text may
 * be an identity number that the program has shortened.
 */
const isCode = (text: string) =>
  /^\s*(\+|[-(]?0[\d,])|\dE|\de(?!-|\+(0\d|1[0-4])$)/.test(text) ||
  text.replace(/\..*|\D/g, '').length > MAX_EXACT_DIGITS

/** Matches simple numbers such as -12.50, which are converted without Univer's slow parser. */
const PLAIN_DECIMAL = /^-?(0|[1-9]\d{0,14})(\.\d+)?$/

/**
 * Matches the plus sign of amounts such as +1,234.50, but not that of phone numbers such as +86.13800138000.
 */
const PLUS_SIGN = /^\s*\+\s*(?=\d+(,\d|\.\d{1,4}\b))/

/**
 * Matches the currency sign in front of an amount such as -$1,234.50, because Univer can't parse such
 * amounts. Also matches a plus sign next to the currency sign, which can't belong to a phone number.
 */
const CURRENCY_IN_FRONT = /^([\s(-]*)\+?\p{Sc}\s*\+?\s*/u

/**
 * Parses a text as a number or date. In both languages of the client, the month comes before the day, as in
 * the locale `en`.
 */
const parseNumber = (text: string) => getNumfmtParseValueFilter(text, { locale: 'en' })

/**
 * Whether `format`, which the parser has found for a text, is that of a complete date with a year of four
 * digits, a month and a day. Codes such as 1-2 and 3-2026 have other formats. Returns false for dates such as
 * 02.01.2026, because the parser confuses their day with the month.
 */
const isWholeDate = (format: string) => /yyyy/.test(format) && /d/.test(format) && !/d\.y/.test(format)

/**
 * Converts a text that was typed, pasted or inserted by "Replace" to the value that the data table stores.
 * This is a number, a boolean, or a text. Dates become texts such as 2026-01-02, because the table stores no
 * formats.
 */
export function parseCellText(text: string): CellChange['value'] {
  if (PLAIN_DECIMAL.test(text)) return removeRoundingError(Number(text))
  if (/^(true|false)$/i.test(text)) return text.toLowerCase() === 'true'
  // Chinese input methods type the full-width sign ￥ instead of ¥.
  const plain = text.replace(CURRENCY_IN_FRONT, '$1').replace('￥', '¥').replace(PLUS_SIGN, '')
  const { v: number, z: format = '0' } = parseNumber(plain) ?? {}
  if (typeof number !== 'number') return text
  if (isWholeDate(format)) return formatSpreadsheetDate(number, format) ?? text
  return isCode(plain) || !format.includes('0') ? text : removeRoundingError(number)
}

/** Whether a text is a date such as 2024-03-05, which every program reads correctly. */
function isPlainDate(text: string): boolean {
  const { v: number, z: format = '0' } = parseNumber(text) ?? {}
  return typeof number === 'number' && isWholeDate(format) && formatSpreadsheetDate(number, format) === text
}

/**
 * Returns the text of a text cell, which other programs could convert to a wrong number or date. Returns
 * undefined for all other cells, and for dates such as 2024-03-05, which every program reads correctly.
 */
export function getConvertibleText({ t, v }: ICellData): string | undefined {
  const isText = t === CellValueType.STRING || t === CellValueType.FORCE_STRING
  return isText && typeof v === 'string' && !isPlainDate(v) ? v : undefined
}

/**
 * Whether a cell contains a text that looks like a number or date, such as "0571", "1-2" or "2024/3/5". If
 * the user edits such a cell, the new value should be a text too.
 */
const isMeantAsText = (cell: ICellData) => typeof parseNumber(getConvertibleText(cell) ?? '')?.v === 'number'

export const createCellFromText = (text: string, before: ICellData = {}): ICellData =>
  createCell(isMeantAsText(before) ? text : parseCellText(text))
