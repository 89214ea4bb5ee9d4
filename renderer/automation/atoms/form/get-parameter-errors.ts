/*
 * Collects the messages for one parameter from three independent checks: required value, number
 * and length. Several can apply at once, and they keep this order. If the number check finds
 * nothing, `customizeTip` takes its place.
 */
import type { FormItem } from '@/api/console/atoms'
import { t } from '@/foundation/i18n/i18n'
import { numericVariableTypes } from '../../flow/form-type'
import {
  checkLimitLength,
  isRequiredEmpty,
  limitLengthMessage,
  getValueItems,
  type StoredVariable,
} from '../../flow/form-value'
import { containsNonNumber } from '../../values/value-items'

/** Returns the error messages to show below a parameter. A value with errors is saved nevertheless. */
export function getParameterErrors(item: FormItem, variables: readonly StoredVariable[]): string[] {
  const { title = '', types = '', formType, value, customizeTip, limitLength = [] } = item
  const takesNumber = numericVariableTypes.includes(types) && formType?.type !== 'RESULT'
  // A check without a message yields a falsy entry, which `flatMap` turns into an empty list and
  // so drops.
  return [
    isRequiredEmpty(item) && t('common.fieldIsRequired', { field: title }),
    takesNumber && containsNonNumber(getValueItems(value)) ? t('atomForm.onlyNumberTip') : customizeTip,
    !checkLimitLength(item, variables) && t('atomForm.lengthOf', { title }) + limitLengthMessage(limitLength),
  ].flatMap((line) => line || [])
}
