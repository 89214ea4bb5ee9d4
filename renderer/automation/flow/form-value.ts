import type { FormItem, FormValue, ValueItem } from '@/api/console/atoms'
import { parseJson } from '@/foundation/helpers/parse-json'
import { t } from '@/foundation/i18n/i18n'
import type { ParameterLists } from './flow-node'

/** A global variable or a parameter of the flow, with its stored value. */
export interface StoredVariable {
  /** The text that refers to the variable in an action: `gv['name']` for a global variable. */
  varName: string
  varValue: string
}

/**
 * Whether the value is an object or an array. This check must be fast, because it runs for every parameter of
 * every action in a flow.
 */
export const isObjectOrArray = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null

export const isValueItem = (value: unknown): value is ValueItem =>
  isObjectOrArray(value) && typeof value.type === 'string' && 'value' in value

export const isValueList = (value: unknown): value is ValueItem[] =>
  Array.isArray(value) && value.every(isValueItem)

/**
 * Returns the value if it is a list of `ValueItem`s. Returns an empty list for a plain value, such as a
 * number.
 */
export const getValueItems = (value: FormValue | undefined): ValueItem[] => (isValueList(value) ? value : [])

/**
 * Parses the stored value of a variable or parameter. The stored text is either the JSON text of a list of
 * `ValueItem`s, or a plain text.
 */
export function parseVarValue(varValue: string | null | undefined): ValueItem[] {
  const parsed = parseJson(varValue)
  return isValueList(parsed) && parsed.length > 0
    ? parsed
    : [{ type: 'other', value: String(varValue ?? '') }]
}

/**
 * Converts a list of `ValueItem`s to text. Variables with a stored value are replaced by this value. If
 * `value` isn't such a list, it is returned unchanged.
 */
export function renderValueText<Value>(
  value: Value | ValueItem[],
  variables: readonly StoredVariable[] = [],
  fallback = '',
): Value | string {
  if (!isValueList(value)) return value
  const textOf = ({ type, value }: ValueItem): string => {
    if (!['var', 'g_var', 'p_var'].includes(type)) return value
    const stored = parseVarValue(variables.find(({ varName }) => varName === value)?.varValue)
    return stored.map((piece) => piece.value).join('') || fallback || value
  }
  return value.map(textOf).join('')
}

export function isRequiredEmpty({ required, value }: FormItem): boolean {
  if (!required) return false
  return isValueList(value) ? value.every((piece) => piece.value === '') : value === ''
}

/**
 * Whether to check a parameter for errors. A parameter with conditions (`dynamics`) is checked only if these
 * have set `show` to true.
 */
export const isParameterActive = ({ dynamics, show }: FormItem) => !dynamics || show === true

export const collectNodeErrors = (node: Pick<ParameterLists, 'inputList' | 'outputList'>): string[] =>
  [...node.inputList, ...node.outputList]
    .filter((item) => isParameterActive(item) && isRequiredEmpty(item))
    .map(({ title }) => t('common.fieldIsRequired', { field: title }))

const isUnchecked = (bound: string | number | undefined) => bound === '-1' || bound === 1

export function checkLimitLength(
  { limitLength, value }: FormItem,
  variables: readonly StoredVariable[] = [],
): boolean {
  if (limitLength?.length !== 2) return true
  const [min, max] = limitLength
  const { length } = String(renderValueText(value, variables) ?? '')
  return (isUnchecked(min) || length >= Number(min)) && (isUnchecked(max) || length <= Number(max))
}

export function limitLengthMessage([min, max]: readonly (string | number)[]): string {
  if (isUnchecked(min)) return t('flowModel.lengthAtMost', { max })
  return isUnchecked(max) ? t('flowModel.lengthAtLeast', { min }) : t('flowModel.lengthBetween', { min, max })
}

const escapedTexts: Record<string, string> = {
  '&amp;': '&',
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&#x27;': "'",
  '\\r\\n': '\r\n',
}

export const unescapeHtmlText = <Value>(value: Value | string): Value | string =>
  typeof value === 'string'
    ? value.replace(/&(?:amp|lt|gt|quot|#x27);|\\r\\n/g, (escaped) => escapedTexts[escaped] ?? escaped)
    : value
