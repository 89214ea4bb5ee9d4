import type { FormItem, FormOption, FormValue, ValueItem } from '@/api/console/atoms'
import { translate } from '@/foundation/i18n/i18n'
import { textOf, unwrapPieces } from '../../values/pieces'

type OptionValue = FormOption['value']

export interface ShownOption extends FormOption {
  /** An option of a designed dialog is a text with variables. */
  pieces?: ValueItem[]
}

export const optionsOf = ({ options }: FormItem): ShownOption[] =>
  (options ?? []).map((option) => {
    if (!('rId' in option)) {
      return { value: option.value, label: translate(option.label) || String(option.value) }
    }
    const pieces = unwrapPieces(option.value)
    return { value: String(option.rId), label: textOf(pieces), pieces }
  })

const isOptionValue = (value: unknown): value is OptionValue =>
  ['string', 'number', 'boolean'].includes(typeof value)

/** What a single or a multiple choice holds. The empty text of a new parameter is no choice. */
export function chosenValues(value: FormValue | undefined): OptionValue[] {
  const entries: unknown[] = Array.isArray(value) ? value : value === '' ? [] : [value]
  return entries.filter(isOptionValue)
}
