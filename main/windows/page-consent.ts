import { EventEmitter, once } from 'node:events'
import type { BrowserWindow } from 'electron'
import type { PageChannels, PageRequest } from '@common/channels'
import { withTimeout } from '../base/with-timeout'
import { deliver } from './messages'
import { getMainWindow } from './window-stack'

/**
 * A page has to confirm within this time that it has received a question. Otherwise the page has probably
 * crashed, and its window may close without an answer.
 */
const REPLY_TIMEOUT_MS = 5000

const replies = new EventEmitter<Record<PageRequest, [boolean]> & { consent: [boolean?] }>()

/**
 * Called when a page confirms that it has received a question, such as whether its window may close. Passes
 * the confirmation on to the function that has sent the question. If `isHandled` is false, no code of the
 * page handles the question, so there will be no answer.
 */
export function acknowledgePageRequest(request: PageRequest, isHandled: boolean): void {
  replies.emit(request, isHandled)
}

/**
 * Called when the page of the main window has decided whether it may be closed or replaced. Passes this
 * decision on to the function that has asked the page.
 */
export function receiveConsentToClose(isGiven: boolean): void {
  replies.emit('consent', isGiven)
}

/**
 * Sends a question to a page, such as whether its window may close. Returns false if there will be no answer,
 * because no code of the page handles the question, or because the page has crashed.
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

/** The windows that close without asking their page about unsaved work. */
const released = new WeakSet<BrowserWindow>()

/** Lets a window close without asking its page about unsaved work. */
export function release(window: BrowserWindow): void {
  released.add(window)
}

/**
 * From now on, the page of this window is asked before the window closes, no matter how the user closes the
 * window. The page can then save unsaved work first.
 */
export function askPageBeforeClosing(window: BrowserWindow): void {
  const askPage = async () => {
    const isPageAsking = await isHandledByPage('window-close-confirm', true, window)
    if (window.isDestroyed()) return
    if (!isPageAsking) window.destroy()
    // The user is closing the minimised window from the taskbar, and its page wants to ask something first.
    // Restore the window, so that the user can see this question.
    else if (window.isMinimized()) window.restore()
  }
  window.on('close', (event) => {
    if (released.has(window)) return
    event.preventDefault()
    void askPage()
  })
  // The page has prevented a reload, because it contains unsaved work. Let the page ask the user what to do.
  window.webContents.on('will-prevent-unload', () => void askPage())
  // The window has loaded another page, so the previous page can't answer any more. Stop waiting for its
  // answer.
  window.webContents.on('did-navigate', () => replies.emit('consent'))
}

/**
 * Asks the page of the main window whether it may be closed or replaced. The page saves unsaved work first,
 * or asks the user. Resolves to undefined if the page is replaced before it has answered, for example because
 * the user has to sign in again.
 */
export async function askMainPageToClose(
  reason: PageChannels['leave-request'] = 'client',
): Promise<boolean | undefined> {
  const window = getMainWindow()
  if (!window) return true
  const consent = once(replies, 'consent')
  if (!(await isHandledByPage('leave-request', reason, window))) return true
  const [isGiven] = await consent
  return isGiven
}
