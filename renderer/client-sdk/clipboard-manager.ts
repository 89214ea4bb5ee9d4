import type { DesktopBridge } from '@common/channels'
import type { ClipboardManager } from '@common/client-sdk'

export function clipboardManager({ clipboard }: DesktopBridge): ClipboardManager {
  return {
    readClipboardText: () => clipboard.readText(),
    async writeClipboardText(text) {
      if (!(await clipboard.writeText(text))) throw new Error('The clipboard did not take the text.')
    },
  }
}
