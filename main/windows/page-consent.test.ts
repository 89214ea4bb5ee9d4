/*
 * Plays the part of a page that is asked whether its window may close, and checks what happens to
 * the window or to the caller. A fake window passes each question to a callback, which may
 * acknowledge it at once, answer later or stay silent. Fake timers then decide whether the reply
 * timeout of 5 seconds passes. The replies go through one emitter in the module, which all tests
 * share.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import type { PageRequest } from '@common/channels'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  askPageBeforeClosing,
  askMainPageToClose,
  receiveConsentToClose,
  acknowledgePageRequest,
  release,
} from './page-consent'
import { registerWindow } from './window-stack'

vi.mock('electron', () => ({}))

/** Creates a main window whose page calls `onRequest` for each question that it receives. */
function openWindow(onRequest: (request: PageRequest) => void = () => {}) {
  const destroy = vi.fn()
  // `send` runs the callback synchronously, so an acknowledgement can arrive before `deliver`
  // returns. This works only because the code under test starts listening before it sends.
  const window = Object.assign(new EventEmitter(), {
    webContents: Object.assign(new EventEmitter(), { send: onRequest }),
    isDestroyed: () => destroy.mock.calls.length > 0,
    // If this were true, a page that handles the closing would trigger `restore`, which this fake
    // doesn't have.
    isMinimized: () => false,
    destroy,
  }) as unknown as BrowserWindow
  registerWindow('main', window)
  askPageBeforeClosing(window)
  return { window, destroy }
}

/**
 * Tries to close the window, like a user who presses Alt+F4. Returns whether the window closes without asking
 * its page.
 */
function requestClose(window: BrowserWindow): boolean {
  const preventDefault = vi.fn()
  window.emit('close', { preventDefault })
  return preventDefault.mock.calls.length === 0
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

// The numbers count the calls of `destroy` before any time has passed and after 10 seconds. A
// silent page gives [0, 1], because its window is destroyed only when the 5 seconds are over.
test.each<[string, ((request: PageRequest) => void) | undefined, destroyed: [atOnce: number, later: number]]>(
  [
    ['the page handles the closing', (request) => acknowledgePageRequest(request, true), [0, 0]],
    ["the page doesn't handle the closing", (request) => acknowledgePageRequest(request, false), [1, 1]],
    ["the page doesn't respond", undefined, [0, 1]],
  ],
)(
  'after Alt+F4, the window stays open only if its page handles the closing itself: %s',
  async (_, onRequest, destroyed) => {
    const { window, destroy } = openWindow(onRequest)
    expect(requestClose(window)).toBe(false)
    // Advancing by 0 ms runs the pending promise callbacks without reaching the timeout.
    await vi.advanceTimersByTimeAsync(0)
    const atOnce = destroy.mock.calls.length
    await vi.advanceTimersByTimeAsync(10_000)
    expect([atOnce, destroy.mock.calls.length]).toEqual(destroyed)
  },
)

test('after release(window) was called, the window closes without asking its page for permission', () => {
  const { window } = openWindow()
  release(window)
  expect(requestClose(window)).toBe(true)
})

// The timeout of 5 seconds covers only the acknowledgement. Once that has arrived, the wait for
// the user's decision has no limit.
test.each([true, false])(
  'if a page answers only after 20 seconds, askMainPageToClose still returns this answer: %s',
  async (isGiven) => {
    openWindow((request) => {
      acknowledgePageRequest(request, true)
      setTimeout(() => receiveConsentToClose(isGiven), 20_000)
    })
    const answer = askMainPageToClose()
    await vi.advanceTimersByTimeAsync(20_000)
    expect(await answer).toBe(isGiven)
  },
)

test('askMainPageToClose returns undefined if the window loads another page before the answer', async () => {
  const { window } = openWindow((request) => acknowledgePageRequest(request, true))
  const answer = askMainPageToClose()
  await vi.advanceTimersByTimeAsync(0)
  // The `did-navigate` handler emits `consent` without a value, which ends the wait with undefined
  // instead of true or false.
  window.webContents.emit('did-navigate')
  expect(await answer).toBeUndefined()
})
