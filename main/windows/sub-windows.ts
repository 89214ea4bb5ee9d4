import { BrowserWindow, screen } from 'electron'
import type { SubWindowOptions } from '@common/windows'
import { log } from '../base/log'
import { isClientPage } from '../web/own-pages'
import { flashUnlessFocused } from './flash'
import { deliver } from './messages'
import { calculateWindowPosition } from './window-position'
import { unregisterWindow, getMainWindow } from './window-stack'
import { createWindow, loadPage, removeQueryAndFragment } from './windows'

/** Electron's browser doesn't load an address that is longer than this, and reports no error. */
const MAX_URL_LENGTH = 2 * 1024 * 1024

/** Whether the window with this address shows a question of a running robot to the user. */
const isQuestion = (url: string) => /^[^#]*[?&]reply=/.test(url)

/**
 * Whether the window with this address opens although the user hasn't asked for it. Such a window must not
 * take the keyboard focus, because the user may be typing somewhere else.
 */
const isUnprompted = (url: string) => /^[^#]*[?&]unasked=/.test(url)

/**
 * Gives a new window the background colour of the main window. Otherwise the new window would be white until
 * its page is visible, even in the dark theme.
 */
async function copyMainPageColor(window: BrowserWindow): Promise<void> {
  const color = 'getComputedStyle(document.body).backgroundColor'
  const answer: unknown = await getMainWindow()?.webContents.executeJavaScript(color)
  if (typeof answer === 'string' && !window.isDestroyed()) window.setBackgroundColor(answer)
}

export function createSubWindow(options: SubWindowOptions): BrowserWindow {
  const { url, label, show = true } = options
  if (!isClientPage(url)) throw new Error('Only pages of the client open in a window of their own.')
  if (url.length > MAX_URL_LENGTH) throw new Error('The address is too long: its window would stay empty.')
  const width = Math.round(options.width ?? 800)
  const height = Math.round(options.height ?? 600)
  log.info('createSubWindow', JSON.stringify({ label, width, height, url: removeQueryAndFragment(url) }))

  const takesFocus = !isUnprompted(url)
  // If a robot asks something while the user is working in another program, the taskbar button of the new
  // window has to flash. So this window gets a taskbar button even if `skipTaskbar` is set.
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
 * Closes all windows in which running robots ask the user something. Called when the page of the main window
 * has crashed: without this page, the user's answers wouldn't reach the robots.
 */
export function closeRobotQuestionWindows(): void {
  for (const window of BrowserWindow.getAllWindows()) {
    if (isQuestion(window.webContents.getURL())) window.close()
  }
}
