import { BrowserWindow, screen } from 'electron'
import type { SubWindowOptions } from '@common/windows'
import { log } from '../base/log'
import { isOwnPage } from '../web/own-pages'
import { flashUnlessFocused } from './flash'
import { deliver } from './messages'
import { calculateWindowPosition } from './window-position'
import { unregisterWindow, getMainWindow } from './window-stack'
import { createWindow, loadPage, removeQueryAndFragment } from './windows'

/** Chromium doesn't load an address that is longer than this, and reports no error. */
const MAX_URL_LENGTH = 2 * 1024 * 1024

/** Whether the window at this address shows a robot's question to the user. */
const isQuestion = (url: string) => /^[^#]*[?&]reply=/.test(url)

/**
 * Whether the window at this address opens without an action of the user. Such a window
 * must not take the keyboard focus.
 */
const isUnprompted = (url: string) => /^[^#]*[?&]unasked=/.test(url)

/**
 * Gives a new window the background colour of the main page. Otherwise the window would be white until its
 * page is visible, even in the dark theme.
 */
async function copyMainPageColor(window: BrowserWindow): Promise<void> {
  const color = 'getComputedStyle(document.body).backgroundColor'
  const answer: unknown = await getMainWindow()?.webContents.executeJavaScript(color)
  if (typeof answer === 'string' && !window.isDestroyed()) window.setBackgroundColor(answer)
}

export function createSubWindow(options: SubWindowOptions): BrowserWindow {
  const { url, label, show = true } = options
  if (!isOwnPage(url)) throw new Error('Only pages of the client open in a window of their own.')
  if (url.length > MAX_URL_LENGTH) throw new Error('The address is too long: its window would stay empty.')
  const width = Math.round(options.width ?? 800)
  const height = Math.round(options.height ?? 600)
  log.info('createSubWindow', JSON.stringify({ label, width, height, url: removeQueryAndFragment(url) }))

  const takesFocus = !isUnprompted(url)
  // Only a window with a taskbar button can flash to attract the user's attention.
  const mayHaveToFlash = isQuestion(url) && (!takesFocus || !BrowserWindow.getFocusedWindow())
  const position = calculateWindowPosition({ ...options, width, height }, screen.getPrimaryDisplay().workArea)
  const window = createWindow(
    {
      title: options.title ?? '',
      width,
      height,
      ...(position ?? { center: true }),
      show: show && takesFocus,
      alwaysOnTop: options.alwaysOnTop ?? false,
      resizable: options.resizable ?? true,
      maximizable: options.maximizable ?? true,
      transparent: options.transparent ?? false,
      skipTaskbar: !mayHaveToFlash && (options.skipTaskbar ?? false),
    },
    label,
  )
  if (!options.transparent) copyMainPageColor(window).catch(() => {})
  const { id } = window
  const mainWindow = getMainWindow()
  window.once('ready-to-show', () => {
    if (takesFocus) {
      if (show) window.show()
      window.focus()
    } else if (show) window.showInactive()
    if (mayHaveToFlash) void flashUnlessFocused(window)
  })
  window.once('close', () => {
    if (mainWindow) deliver('window-close', id, mainWindow)
    unregisterWindow(window)
  })
  // If the page has crashed, the window has no close button any more, so close the window.
  window.webContents.on('render-process-gone', () => window.close())
  void loadPage(window, url).then((isLoaded) => isLoaded || window.isDestroyed() || window.close())
  return window
}

/**
 * Closes all windows in which robots ask the user something. Only the page that has opened such a window can
 * forward the answer to the robot.
 */
export function closeRobotQuestions(): void {
  for (const window of BrowserWindow.getAllWindows()) {
    if (isQuestion(window.webContents.getURL())) window.close()
  }
}
