import { checkUserExist, requestVerificationCode, type CodeScene } from '@/api/console/accounts'
import { t } from '@/foundation/i18n/i18n'
import { ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'

export async function sendVerificationCode(
  phone: string,
  scene: CodeScene,
  allowUnregistered = true,
): Promise<void> {
  if (!allowUnregistered && !(await checkUserExist(phone))) {
    const text = t('components.auth.phoneNotRegistered')
    void message.warning(text)
    throw new ReportedError(text)
  }
  await requestVerificationCode(phone, scene)
}
