import { windowManager } from '../platform/platform'
import { registerUnsavedWork } from './unsaved-work'

let otherWindowCount = 0

/**
 * Returns whether this window is hidden because the user is working in another window, such as the
 * data-scraping window.
 */
export const isReplacedByOtherWindow = () => otherWindowCount > 0

/**
 * Call this when this window is hidden and the user continues in another window, which contains unsaved work.
 * If the client is about to quit, the user is then asked whether this work may be lost. Call the returned
 * function when the other window has closed.
 */
export function guardWorkInOtherWindow(): () => void {
  const stop = registerUnsavedWork({
    // The work is in the other window, which stays open when this page is closed.
    isDirty: () => false,
    async saveOrAsk(way, mayBeLost) {
      if (way !== 'client') return true
      const isAgreed = await mayBeLost()
      if (!isAgreed) await windowManager.hideWindow()
      return isAgreed
    },
  })
  otherWindowCount++
  return () => {
    otherWindowCount--
    stop()
  }
}
