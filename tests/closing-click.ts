import type { Locator } from 'playwright'

/** Clicks what ends its window, which may be gone before the click has returned. */
export async function clickToClose(button: Locator): Promise<void> {
  const page = button.page()
  const clicked = button.click().catch((error: unknown) => {
    if (!page.isClosed()) throw error
  })
  await Promise.all([page.waitForEvent('close'), clicked])
}
