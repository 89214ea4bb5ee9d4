import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { clipboardManager } from '@/foundation/platform/platform'

/** Copies the value of a table cell to the clipboard, and shows a message that it was copied. */
export async function copyToClipboard(value: unknown): Promise<void> {
  await clipboardManager.writeClipboardText(String(value ?? ''))
  void message.info(t('contentCopied'))
}
