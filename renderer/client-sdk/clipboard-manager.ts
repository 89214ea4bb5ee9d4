import type { DesktopBridge } from '@common/channels'
import type { ClipboardManager } from '@common/client-sdk'

export function clipboardManager({ clipboard }: DesktopBridge): ClipboardManager {
  return {
    readClipboardText: () => clipboard.readText(),
    async writeClipboardText(text) {
      void clipboard.writeText(text)
    },
  }
}
