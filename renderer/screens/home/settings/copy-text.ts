import { t } from '@/foundation/i18n/i18n'
import { clipboardManager } from '@/foundation/platform/platform'
import { message } from '@/ui'

export async function copyText(text: string): Promise<void> {
  try {
    await clipboardManager.writeClipboardText(text)
    void message.success(t('copySuccess'))
  } catch {
    void message.error(t('common.copyFailed'))
  }
}
