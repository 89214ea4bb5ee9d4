import type { ClipboardManager } from '@common/client-sdk'

export const fallbackClipboardManager: ClipboardManager = {
  readClipboardText: () => navigator.clipboard.readText(),
  async writeClipboardText(text) {
    void navigator.clipboard.writeText(text)
  },
}
