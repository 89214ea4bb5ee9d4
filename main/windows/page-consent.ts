import { EventEmitter, once } from 'node:events'
import type { BrowserWindow } from 'electron'
import type { PageChannels, PageRequest } from '@common/channels'
import { withTimeout } from '../base/with-timeout'
import { deliver } from './messages'
import { getMainWindow } from './window-stack'

/**
 * If a page doesn't reply within this time, it has crashed or hangs. Its window may then
 * close without the page's consent.
 */
const REPLY_TIMEOUT_MS = 5000

const replies = new EventEmitter<Record<PageRequest, [boolean]> & { consent: [boolean?] }>()

/**
 * Called when a page has received a request of the shell. `isHandledByPage` is false if nothing in the page
 * reacts to the request. Then the shell doesn't wait for the page's consent.
 */
export function receiveRequestReply(request: PageRequest, isHandledByPage: boolean): void {
  replies.emit(request, isHandledByPage)
}

/** Called when the page has decided whether it may be closed or replaced. */
export function receivePageConsent(isGiven: boolean): void {
  replies.emit('consent', isGiven)
}

/**
 * Sends a request to a page. Returns false if nothing in the page reacts to the request,
 * or if there is no reply in time.
 */
async function isHandledByPage<R extends PageRequest>(
  request: R,
  details: PageChannels[R],
  window: BrowserWindow,
): Promise<boolean> {
  const reply = withTimeout(once(replies, request), REPLY_TIMEOUT_MS)
  deliver(request, details, window)
  return reply.then(
    ([handled]) => handled,
    () => false,
  )
}

/** Windows that may close without asking their page. */
const released = new WeakSet<BrowserWindow>()

/** Lets a window close without asking its page. */
export function release(window: BrowserWindow): void {
  released.add(window)
}

/** Asks the page before its window closes, no matter how the user closes the window. */
export function askPageBeforeClosing(window: BrowserWindow): void {
  const askPage = async () => {
    const isPageAsking = await isHandledByPage('window-close-confirm', true, window)
    if (window.isDestroyed()) return
    if (!isPageAsking) window.destroy()
    // The user has closed a minimised window from the taskbar. Restore it, so that the
    // question of its page is visible.
    else if (window.isMinimized()) window.restore()
  }
  window.on('close', (event) => {
    if (released.has(window)) return
    event.preventDefault()
    void askPage()
  })
  // The page has unsaved work, and has therefore prevented a reload or a navigation. Let it ask the user.
  window.webContents.on('will-prevent-unload', () => void askPage())
  // Another page has loaded, so the former page can't reply any more. End the
  // request that waits for its consent.
  window.webContents.on('did-navigate', () => replies.emit('consent'))
}

/**
 * Asks the page in the main window whether it may be closed or replaced. The page saves its changes
 * first, and may ask the user. Resolves to undefined if the page is replaced without a reply, for example
 * because the session has expired.
 */
export async function askToLeaveMainPage(
  exit: PageChannels['leave-request'] = 'client',
): Promise<boolean | undefined> {
  const window = getMainWindow()
  if (!window) return true
  const consent = once(replies, 'consent')
  if (!(await isHandledByPage('leave-request', exit, window))) return true
  const [isGiven] = await consent
  return isGiven
}
