import type { FormItem, FormOption, FormValue, ValueItem } from '@/api/console/atoms'
import { translate } from '@/foundation/i18n/i18n'
import { joinTexts, unwrapValueItems } from '../../values/value-items'

type OptionValue = FormOption['value']

export interface ShownOption extends FormOption {
  /** The text of an option in a dialog that the user has designed. This text can contain variables. */
  pieces?: ValueItem[]
}

export const getDisplayedOptions = ({ options }: FormItem): ShownOption[] =>
  (options ?? []).map((option) => {
    if (!('rId' in option)) {
      return { value: option.value, label: translate(option.label) || String(option.value) }
    }
    const pieces = unwrapValueItems(option.value)
    return { value: String(option.rId), label: joinTexts(pieces), pieces }
  })

const isOptionValue = (value: unknown): value is OptionValue =>
  ['string', 'number', 'boolean'].includes(typeof value)

/**
 * Returns the values of the chosen options as a list, even if the user can choose only one option. An empty
 * text means that the user hasn't chosen anything yet.
 */
export function getChosenOptions(value: FormValue | undefined): OptionValue[] {
  const entries: unknown[] = Array.isArray(value) ? value : value === '' ? [] : [value]
  return entries.filter(isOptionValue)
}
