import { t, type TextKey } from '@/foundation/i18n/i18n'
import { message } from '@/ui'

/** Tells the user how a write has ended, and passes that on. */
export function tellOutcome(isDone: boolean, success: TextKey): boolean {
  if (isDone) void message.success(t(success))
  else void message.error(t('common.operationFail'))
  return isDone
}
