import { t, type TextKey } from '@/foundation/i18n/i18n'
import { message } from '@/ui'

/**
 * Displays whether an operation has succeeded. Returns `hasSucceeded`, so that the caller can use the call as
 * a condition.
 */
export function showAndReturnResult(hasSucceeded: boolean, successText: TextKey): boolean {
  if (hasSucceeded) void message.success(t(successText))
  else void message.error(t('common.operationFail'))
  return hasSucceeded
}
