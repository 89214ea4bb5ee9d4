import type { Locator } from 'playwright'

/**
 * Clicks a button that closes its own window, and waits until the window is closed. Ignores the error that
 * occurs if the window closes before the click is complete.
 */
export async function clickToClose(button: Locator): Promise<void> {
  const page = button.page()
  const clicked = button.click().catch((error: unknown) => {
    if (!page.isClosed()) throw error
  })
  await Promise.all([page.waitForEvent('close'), clicked])
}
