import { windowManager } from '../platform/platform'
import { registerUnsavedWork } from './unsaved-work'

let otherWindowCount = 0

/**
 * Returns whether this window is hidden because the user is working in another window, for example in the one
 * that reads tables from web pages.
 */
export const isUserInOtherWindow = (): boolean => otherWindowCount > 0

/**
 * Call this when this window is hidden because the user continues in another window. If the client is about
 * to quit, the user is then asked whether unsaved work in the other window may be lost. Call the returned
 * function when the other window has closed.
 */
export function registerWorkInOtherWindow(): () => void {
  const stop = registerUnsavedWork({
    // Closing this page loses nothing, because the unsaved work is in the other window, which stays open.
    isDirty: () => false,
    async saveOrAsk(exit, mayBeLost) {
      if (exit !== 'client') return true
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
