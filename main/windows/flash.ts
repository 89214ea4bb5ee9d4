import { setTimeout as sleep } from 'node:timers/promises'
import type { BrowserWindow } from 'electron'

const FOCUS_MS = 500

/** Windows often refuses the keyboard to a program in the background: the window then calls from the taskbar. */
export async function flashUnlessFocused(window: BrowserWindow): Promise<void> {
  await sleep(FOCUS_MS)
  if (!window.isDestroyed() && window.isVisible() && !window.isFocused()) window.flashFrame(true)
}
