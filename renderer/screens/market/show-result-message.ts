import { t, type TextKey } from '@/foundation/i18n/i18n'
import { message } from '@/ui'

/**
 * Shows a message that says whether an operation has succeeded. Returns `isDone`, so that the caller can use
 * this function in a condition.
 */
export function showResultMessage(isDone: boolean, successText: TextKey): boolean {
  if (isDone) void message.success(t(successText))
  else void message.error(t('common.operationFail'))
  return isDone
}
