import { optionText } from '@/automation/dialog-form/settings'
import { t } from '@/foundation/i18n/i18n'

export const maxOptionRows = 30

/** Why these can't be a list of options; nothing when they can. */
export function optionsProblem(texts: readonly string[]): string | undefined {
  if (texts.includes('')) return t('atomOptions.emptyOptionTip')
  const value = texts.find((text, index) => texts.indexOf(text) < index)
  return value && t('atomOptions.duplicateOptionTip', { value })
}

export function nextOptionText(texts: readonly string[]): string {
  let index = texts.length + 1
  while (texts.includes(optionText(index))) index++
  return optionText(index)
}
