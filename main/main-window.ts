/*
 * Creates the main window hidden, loads its boot page in the background and shows the window once
 * the page can be painted.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { BrowserWindow } from 'electron'
import { log } from './log'
import { windowBaseUrl } from './paths'
import { getMainWindow, MAIN_WINDOW_LABEL } from './window-stack'
import { createWindow, loadPage } from './windows'

const RETRY_DELAY_MS = 10_000

async function loadBootPage(window: BrowserWindow): Promise<void> {
  const url = `${windowBaseUrl}boot.html`
  log.info(`app load url: ${url}`)
  if (await loadPage(window, url)) return
  log.info('Retry loading URL after 10 seconds...')
  await sleep(RETRY_DELAY_MS)
  // The window may have been closed during the wait, and Electron throws if a destroyed window is
  // used. There is no third attempt.
  if (!window.isDestroyed()) await loadPage(window, url)
}

export function createMainWindow(onShown: () => void): void {
  const window = createWindow(
    {
      title: 'Quorvix',
      width: 1280,
      height: 750,
      center: true,
      show: false,
      titleBarStyle: 'hidden',
      autoHideMenuBar: true,
    },
    MAIN_WINDOW_LABEL,
  )
  // Registered before loading starts, so the event can't be missed. `once` limits `onShown` to a
  // single call.
  window.once('ready-to-show', () => {
    window.show()
    onShown()
  })
  void loadBootPage(window)
}

export function focusMainWindow(): void {
  const window = getMainWindow()
  if (window?.isMinimized()) window.restore()
  window?.focus()
}
