import { createOptionText } from '@/automation/dialog-form/settings'
import { t } from '@/foundation/i18n/i18n'

export const maxOptionRows = 30

/** Returns an error message if an option is empty or a duplicate, otherwise `undefined`. */
export function findOptionsError(texts: readonly string[]): string | undefined {
  if (texts.includes('')) return t('atomOptions.emptyOptionTip')
  const value = texts.find((text, index) => texts.indexOf(text) < index)
  return value && t('atomOptions.duplicateOptionTip', { value })
}

export function createUniqueOptionText(existingTexts: readonly string[]): string {
  let index = existingTexts.length + 1
  while (existingTexts.includes(createOptionText(index))) index++
  return createOptionText(index)
}
