import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { clipboardManager } from '@/foundation/platform/platform'

/** What "Copy" in the menu of a cell does. */
export async function copyText(value: unknown): Promise<void> {
  await clipboardManager.writeClipboardText(String(value ?? ''))
  void message.info(t('contentCopied'))
}
