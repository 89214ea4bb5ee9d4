import { CellValueType, getNumfmtParseValueFilter, type ICellData } from '@univerjs/presets'
import { createCell, MAX_EXACT_DIGITS, removeRoundingError } from './cell-value'
import { formatSpreadsheetDate } from './format-spreadsheet-date'
import type { CellChange } from './workbook'

/**
 * Returns whether a text has to stay a text, because it would lose digits or signs as a number: for example
 * 0571, +86 138…, 1E5 or an identity number. Numbers that a program has written, such as 1e+05, aren't codes.
 * But from 1e+15 on, the text may be a shortened identity number.
 */
const isCode = (text: string) =>
  /^\s*(\+|[-(]?0[\d,])|\dE|\de(?!-|\+(0\d|1[0-4])$)/.test(text) ||
  text.replace(/\..*|\D/g, '').length > MAX_EXACT_DIGITS

/** Matches simple numbers such as -12.50. They are converted without the parser of Univer, which is slow. */
const PLAIN_DECIMAL = /^-?(0|[1-9]\d{0,14})(\.\d+)?$/

/**
 * Matches the plus sign of amounts such as +1,234.50, but not that of phone numbers such as +86.13800138000.
 */
const PLUS_SIGN = /^\s*\+\s*(?=\d+(,\d|\.\d{1,4}\b))/

/**
 * Matches the currency sign in front of an amount such as -$1,234.50, and a plus sign next to the currency
 * sign. These signs have to be removed, because Univer can't parse such amounts.
 */
const CURRENCY_IN_FRONT = /^([\s(-]*)\+?\p{Sc}\s*\+?\s*/u

/**
 * Parses a text as a number or date. The client is available in Chinese and English. In both languages, the
 * month comes before the day, as in the locale `en`.
 */
const parseNumber = (text: string) => getNumfmtParseValueFilter(text, { locale: 'en' })

/**
 * Returns whether Univer's parser has found a complete date. `format` is the date format that the parser
 * returns. The parser also finds dates in codes such as 1-2 and 3-2026, but then the day or the year is
 * missing in the format. Dates such as 02.01.2026 are excluded, too, because the parser confuses their day
 * with the month.
 */
const isWholeDate = (format: string) => /yyyy/.test(format) && /d/.test(format) && !/d\.y/.test(format)

/**
 * Converts a text that was typed or pasted into a cell to the value that the data table of a robot stores: a
 * number, a boolean or a text. Dates become texts such as 2026-01-02, because the data table stores no date
 * formats.
 */
export function parseCellText(text: string): CellChange['value'] {
  if (PLAIN_DECIMAL.test(text)) return removeRoundingError(Number(text))
  if (/^(true|false)$/i.test(text)) return text.toLowerCase() === 'true'
  // Replace the full-width sign ￥, which Chinese input methods produce, because Univer only knows ¥.
  const plain = text.replace(CURRENCY_IN_FRONT, '$1').replace('￥', '¥').replace(PLUS_SIGN, '')
  const { v: number, z: format = '0' } = parseNumber(plain) ?? {}
  if (typeof number !== 'number') return text
  if (isWholeDate(format)) return formatSpreadsheetDate(number, format) ?? text
  return isCode(plain) || !format.includes('0') ? text : removeRoundingError(number)
}

/** Returns whether a text is a date such as 2024-03-05, which every program reads correctly. */
function isPlainDate(text: string): boolean {
  const { v: number, z: format = '0' } = parseNumber(text) ?? {}
  return typeof number === 'number' && isWholeDate(format) && formatSpreadsheetDate(number, format) === text
}

/**
 * Returns the text of a cell if another program could convert this text to a wrong number or date. Returns
 * undefined for cells without text, and for dates such as 2024-03-05, which every program reads correctly.
 */
export function getConvertibleText({ t, v }: ICellData): string | undefined {
  const isText = t === CellValueType.STRING || t === CellValueType.FORCE_STRING
  return isText && typeof v === 'string' && !isPlainDate(v) ? v : undefined
}

/**
 * Returns whether a cell contains a text that looks like a number or date, such as "0571", "1-2" or
 * "2024/3/5". If the user edits such a cell, the new value should be a text, too.
 */
const isMeantAsText = (cell: ICellData) => typeof parseNumber(getConvertibleText(cell) ?? '')?.v === 'number'

export const createCellFromText = (text: string, before: ICellData = {}): ICellData =>
  createCell(isMeantAsText(before) ? text : parseCellText(text))
