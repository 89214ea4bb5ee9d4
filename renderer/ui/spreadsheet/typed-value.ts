import { CellValueType, getNumfmtParseValueFilter, type ICellData } from '@univerjs/presets'
import { cellOf, MOST_DIGITS, withoutNoise } from './cell-value'
import { dateText } from './date-text'
import type { CellChange } from './workbook'

/**
 * Texts such as 0571, +86 138…, 1E5 and identity numbers, which would look different as numbers. In 0,500, the comma is
 * a decimal separator. 1e-05 and 1e+05 are numbers written by a program, but from 1e+15 on, the program may have
 * shortened an identity number.
 */
const isCode = (text: string) =>
  /^\s*(\+|[-(]?0[\d,])|\dE|\de(?!-|\+(0\d|1[0-4])$)/.test(text) ||
  text.replace(/\..*|\D/g, '').length > MOST_DIGITS

/** A number such as -12.50, which doesn't need the engine's slow parser. */
const PLAIN_DECIMAL = /^-?(0|[1-9]\d{0,14})(\.\d+)?$/

/** Banks write +1,234.50, while +86 and +86.13800138000 belong to telephones. */
const PLUS_SIGN = /^\s*\+\s*(?=\d+(,\d|\.\d{1,4}\b))/

/** The engine can't read -$1,234.50. A plus beside a currency belongs to no telephone. */
const CURRENCY_IN_FRONT = /^([\s(-]*)\+?\p{Sc}\s*\+?\s*/u

/** The months come before the days, in both of the client's languages. */
const numberIn = (text: string) => getNumfmtParseValueFilter(text, { locale: 'en' })

/**
 * Codes such as 1-2 and 3-2026 are no dates: one has a year of four digits, a month and a day. 02.01.2026 was read
 * wrongly: with dots, the day comes first.
 */
const isWholeDate = (format: string) => /yyyy/.test(format) && /d/.test(format) && !/d\.y/.test(format)

/** What a text means that is typed, pasted or put in place of another: the table knows no formats. */
export function valueOfText(text: string): CellChange['value'] {
  if (PLAIN_DECIMAL.test(text)) return withoutNoise(Number(text))
  if (/^(true|false)$/i.test(text)) return text.toLowerCase() === 'true'
  // Chinese input methods type the full-width sign.
  const plain = text.replace(CURRENCY_IN_FRONT, '$1').replace('￥', '¥').replace(PLUS_SIGN, '')
  const { v: number, z: format = '0' } = numberIn(plain) ?? {}
  if (typeof number !== 'number') return text
  if (isWholeDate(format)) return dateText(number, format) ?? text
  return isCode(plain) || !format.includes('0') ? text : withoutNoise(number)
}

/** Such as 2024-03-05, which every program reads as the date that it is. */
function isPlainDate(text: string): boolean {
  const { v: number, z: format = '0' } = numberIn(text) ?? {}
  return typeof number === 'number' && isWholeDate(format) && dateText(number, format) === text
}

/** The text of a cell that other programs would read something else into. */
export function textOnlyIn({ t, v }: ICellData): string | undefined {
  const isText = t === CellValueType.STRING || t === CellValueType.FORCE_STRING
  return isText && typeof v === 'string' && !isPlainDate(v) ? v : undefined
}

/** Whoever keeps a text such as "0571", "1-2" or "2024/3/5" wants no number or date after a change of it. */
const isMeantAsText = (cell: ICellData) => typeof numberIn(textOnlyIn(cell) ?? '')?.v === 'number'

export const cellOfText = (text: string, before: ICellData = {}): ICellData =>
  cellOf(isMeantAsText(before) ? text : valueOfText(text))
