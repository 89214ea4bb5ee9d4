import { once } from 'es-toolkit'
import { onTestFinished } from 'vitest'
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
  const lock = commands.lockClipboard()
  const unlock = once(() => lock.then(() => commands.unlockClipboard()))
  // Also unlock the clipboard if the test times out, even if the test is still waiting for the lock.
  onTestFinished(unlock)
  await lock
  try {
    await copyAndPaste()
  } finally {
    await unlock()
  }
}
