import { isJSON, isPlainObject } from 'es-toolkit'
import { Failure } from '../../../base/failure'
import { type Bilingual, t } from '../../../base/language'

/**
 * Maximum length of a text or list. Without this limit, a loop that makes a value longer and longer would
 * fill the memory.
 */
const LONGEST_VALUE = 5_000_000

export function assertNotTooLong<Value extends { length: number }>(value: Value): Value {
  if (value.length > LONGEST_VALUE) throw new Failure(t('内容太长', 'The value has grown too long'))
  return value
}

/** Converts a value to text: lists and dictionaries to JSON, and a missing value to an empty text. */
export function asText(value: unknown): string {
  if (typeof value === 'boolean') return value ? 'True' : 'False'
  return typeof value === 'object' && value ? JSON.stringify(value) : String(value ?? '')
}

function createTypeFailure(value: unknown, kind: Bilingual): Failure {
  const text = asText(value)
  if (!text) {
    return new Failure(t(`需要${kind['zh-CN']}，但内容为空`, `This takes ${kind['en-US']}, but is empty`))
  }
  return new Failure(t(`“${text}”不是${kind['zh-CN']}`, `"${text}" is not ${kind['en-US']}`))
}

/**
 * Whether a value is a number, or a text that can be treated as a number. Codes such as "007" must stay
 * texts, and so must numbers that are too long to be exact in JavaScript.
 */
export function looksLikeNumber(value: unknown): boolean {
  return (
    typeof value === 'number' || (typeof value === 'string' && /^-?(0|[1-9]\d{0,14})(\.\d+)?$/.test(value))
  )
}

export function asNumber(value: unknown): number {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  if (typeof number === 'number' && Number.isFinite(number)) return number
  throw createTypeFailure(value, t('数字', 'a number'))
}

const parseJson = (value: unknown): unknown =>
  typeof value === 'string' && isJSON(value) ? JSON.parse(value) : value

export function asList(value: unknown): unknown[] {
  const list = value === '' || value === null ? [] : parseJson(value)
  if (Array.isArray(list)) return list
  throw createTypeFailure(
    value,
    t('列表，列表要写成 ["文字", 12]', 'a list, which is written as ["text", 12]'),
  )
}

export function asDictionary(value: unknown): Record<string, unknown> {
  const dictionary = value === '' || value === null ? {} : parseJson(value)
  if (isPlainObject(dictionary)) return dictionary
  throw createTypeFailure(value, t('字典', 'a dictionary'))
}

/** Returns whether a value is null, an empty text, an empty list or an empty dictionary. */
export function isEmpty(value: unknown): boolean {
  return typeof value === 'object' && value ? Object.keys(value).length === 0 : asText(value) === ''
}

/** Returns whether a value counts as true. Empty values, and texts such as "false", "no" and "0", don't. */
export function isTrue(value: unknown): boolean {
  return !isEmpty(value) && !['false', '0', 'no', '否'].includes(asText(value).toLowerCase())
}

/** Converts a value to the type of a variable. If the type is not listed here, the value stays the same. */
export function convertToType(variableType: string, value: unknown): unknown {
  if (variableType === 'Str') return asText(value)
  if (variableType === 'Bool') return isTrue(value)
  if (variableType === 'List') return asList(value)
  if (variableType === 'Dict') return asDictionary(value)
  if (variableType === 'Float') return value === '' ? 0 : asNumber(value)
  if (variableType === 'Int') return value === '' ? 0 : Math.trunc(asNumber(value))
  return value
}

export function getValueType(value: unknown): string {
  if (typeof value === 'number') return Number.isInteger(value) ? 'Int' : 'Float'
  if (typeof value === 'boolean') return 'Bool'
  if (typeof value === 'string') return 'Str'
  if (Array.isArray(value)) return 'List'
  return value ? 'Dict' : 'Any'
}

/** Removes the tiny rounding errors of JavaScript, so that 0.1 + 0.2 is exactly 0.3. */
export function removeRoundingError(number: number): number {
  return Number.isInteger(number) ? number : Number(number.toPrecision(15))
}
