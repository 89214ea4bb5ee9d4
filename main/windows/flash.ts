import { setTimeout as sleep } from 'node:timers/promises'
import type { BrowserWindow } from 'electron'

const FOCUS_TIMEOUT_MS = 500

/**
 * Flashes the window's taskbar button if the window hasn't received the keyboard focus. Windows often refuses
 * the focus to a program in the background.
 */
export async function flashUnlessFocused(window: BrowserWindow): Promise<void> {
  await sleep(FOCUS_TIMEOUT_MS)
  if (!window.isDestroyed() && window.isVisible() && !window.isFocused()) window.flashFrame(true)
}
