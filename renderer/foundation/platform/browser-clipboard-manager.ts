import type { ClipboardManager } from '@common/client-sdk'

export const fallbackClipboardManager: ClipboardManager = {
  readClipboardText: () => navigator.clipboard.readText(),
  writeClipboardText: (text) => navigator.clipboard.writeText(text),
}
