/*
 * Creates the main window on top of a fake Electron, with fake timers, and counts how often the
 * window is shown.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMainWindow } from './main-window'
import { getMainWindow } from './window-stack'

/**
 * `vi.mock` is moved above the imports, so its factory can only use variables that `vi.hoisted`
 * creates even earlier.
 */
const show = vi.hoisted(() => vi.fn())
vi.mock('electron-updater', () => ({ autoUpdater: {} }))
vi.mock('electron', async () => {
  const { EventEmitter } = await import('node:events')
  class BrowserWindow extends EventEmitter {
    webContents = Object.assign(new EventEmitter(), { setWindowOpenHandler() {}, send() {} })
    show = show
    loadURL = async () => {}
    isDestroyed = () => false
  }
  const app = { isPackaged: true, getAppPath: () => '', getPath: () => '', getVersion: () => '' }
  return { app, BrowserWindow }
})

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  ['the event is emitted', true],
  ['the event is missing', false],
])(
  'the main window is shown exactly once, even if Electron never emits ready-to-show: %s',
  async (_title, isEventEmitted) => {
    // Both rows share this mock, so calls from the first row would otherwise count in the second.
    show.mockClear()
    const onShown = vi.fn()
    createMainWindow(onShown)
    await vi.advanceTimersByTimeAsync(0)
    expect(show).not.toHaveBeenCalled()
    if (isEventEmitted) getMainWindow()?.emit('ready-to-show')
    // This passes the 3000 ms fallback timer. After the event, that timer calls `show` a second
    // time, and `isShown` has to stop it.
    await vi.advanceTimersByTimeAsync(10_000)
    expect([show, onShown].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
  },
)
