import { EventEmitter, once } from 'node:events'
import type { BrowserWindow } from 'electron'
import type { PageChannels, PageRequest } from '@common/channels'
import { withTimeout } from '../base/with-timeout'
import { deliver } from './messages'
import { getMainWindow } from './window-stack'

/** A page that has crashed or hangs says nothing, and must not keep its window open. */
const HEARING_LIMIT_MS = 5000

const replies = new EventEmitter<Record<PageRequest, [boolean]> & { consent: [boolean?] }>()

/** The page has heard a request; tells whether it has anything to decide. */
export function onRequestHeard(request: PageRequest, isHandled: boolean): void {
  replies.emit(request, isHandled)
}

export function onConsent(isGiven: boolean): void {
  replies.emit('consent', isGiven)
}

/** Hands a request to the page; false when nobody there sees to it. */
async function isHandled<R extends PageRequest>(
  request: R,
  details: PageChannels[R],
  window: BrowserWindow,
): Promise<boolean> {
  const heard = withTimeout(once(replies, request), HEARING_LIMIT_MS)
  deliver(request, details, window)
  return heard.then(
    ([handled]) => handled,
    () => false,
  )
}

/** Windows that close without asking their page again. */
const released = new WeakSet<BrowserWindow>()

export function release(window: BrowserWindow): void {
  released.add(window)
}

/** Lets the page decide on every request to close its window, whoever makes it. */
export function closeByConsent(window: BrowserWindow): void {
  const leaveToPage = async () => {
    const isPageAsking = await isHandled('window-close-confirm', true, window)
    if (window.isDestroyed()) return
    if (!isPageAsking) window.destroy()
    // The taskbar closes minimised windows too.
    else if (window.isMinimized()) window.restore()
  }
  window.on('close', (event) => {
    if (released.has(window)) return
    event.preventDefault()
    void leaveToPage()
  })
  // Something was about to replace the page, which has unsaved work and has held it.
  window.webContents.on('will-prevent-unload', () => void leaveToPage())
  // What the former page was asked is over: the next consent is meant for something else.
  window.webContents.on('did-navigate', () => replies.emit('consent'))
}

/**
 * Asks the main page before it goes with all that is in it: it saves first, and may ask the user. Answers nothing where
 * the page has gone without an answer, as at the end of the session.
 */
export async function mayLeaveMainPage(
  way: PageChannels['leave-request'] = 'client',
): Promise<boolean | undefined> {
  const window = getMainWindow()
  if (!window) return true
  const consent = once(replies, 'consent')
  if (!(await isHandled('leave-request', way, window))) return true
  const [isGiven] = await consent
  return isGiven
}
