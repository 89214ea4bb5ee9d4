import { commands } from 'vitest/browser'

declare module 'vitest/internal/browser' {
  interface BrowserCommands {
    lockClipboard(): Promise<void>
    unlockClipboard(): Promise<void>
  }
}

/**
 * Runs a part of a test that copies and pastes. Test files run at the same time and share one clipboard, so only
 * one test can use the clipboard at a time.
 */
export async function withClipboard(copyAndPaste: () => Promise<void>): Promise<void> {
  await commands.lockClipboard()
  try {
    await copyAndPaste()
  } finally {
    await commands.unlockClipboard()
  }
}
