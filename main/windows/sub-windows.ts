import { BrowserWindow, screen } from 'electron'
import type { SubWindowOptions } from '@common/windows'
import { log } from '../base/log'
import { isOwnPage } from '../web/own-pages'
import { flashUnlessFocused } from './flash'
import { deliver } from './messages'
import { windowPosition } from './window-position'
import { forgetWindow, getMainWindow } from './window-stack'
import { createWindow, loadPage, withoutQuery } from './windows'

/** Chromium drops longer ones without a word. */
const LONGEST_ADDRESS = 2 * 1024 * 1024

/** Whether a robot asks its user there. */
const isQuestion = (url: string) => /^[^#]*[?&]reply=/.test(url)

/** Whether it has come by itself: the keyboard then stays where it is. */
const isUnasked = (url: string) => /^[^#]*[?&]unasked=/.test(url)

/** Until its page shows, and beside it while it grows, a window would be white in the dark theme too. */
async function takeColorOfMainPage(window: BrowserWindow): Promise<void> {
  const color = 'getComputedStyle(document.body).backgroundColor'
  const answer: unknown = await getMainWindow()?.webContents.executeJavaScript(color)
  if (typeof answer === 'string' && !window.isDestroyed()) window.setBackgroundColor(answer)
}

export function createSubWindow(options: SubWindowOptions): BrowserWindow {
  const { url, label, show = true } = options
  if (!isOwnPage(url)) throw new Error('Only pages of the client open in a window of their own.')
  if (url.length > LONGEST_ADDRESS) throw new Error('The address is too long: its window would stay empty.')
  const width = Math.round(options.width ?? 800)
  const height = Math.round(options.height ?? 600)
  log.info('createSubWindow', JSON.stringify({ label, width, height, url: withoutQuery(url) }))

  const takesKeyboard = !isUnasked(url)
  // Only what stands in the taskbar can call from there.
  const mayHaveToCall = isQuestion(url) && (!takesKeyboard || !BrowserWindow.getFocusedWindow())
  const position = windowPosition({ ...options, width, height }, screen.getPrimaryDisplay().workArea)
  const window = createWindow(
    {
      title: options.title ?? '',
      width,
      height,
      ...(position ?? { center: true }),
      show: show && takesKeyboard,
      alwaysOnTop: options.alwaysOnTop ?? false,
      resizable: options.resizable ?? true,
      maximizable: options.maximizable ?? true,
      transparent: options.transparent ?? false,
      skipTaskbar: !mayHaveToCall && (options.skipTaskbar ?? false),
    },
    label,
  )
  if (!options.transparent) takeColorOfMainPage(window).catch(() => {})
  const { id } = window
  const mainWindow = getMainWindow()
  window.once('ready-to-show', () => {
    if (takesKeyboard) {
      if (show) window.show()
      window.focus()
    } else if (show) window.showInactive()
    if (mayHaveToCall) void flashUnlessFocused(window)
  })
  window.once('close', () => {
    if (mainWindow) deliver('window-close', id, mainWindow)
    forgetWindow(window)
  })
  // Without its page a frameless window has no button to close it by.
  window.webContents.on('render-process-gone', () => window.close())
  void loadPage(window, url).then((isLoaded) => isLoaded || window.isDestroyed() || window.close())
  return window
}

/** Closes the forms and chats in which robots ask: only the main page that opened them can hand on an answer. */
export function closeQuestions(): void {
  for (const window of BrowserWindow.getAllWindows()) {
    if (isQuestion(window.webContents.getURL())) window.close()
  }
}
