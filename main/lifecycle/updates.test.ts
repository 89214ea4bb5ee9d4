import { afterEach, expect, test, vi } from 'vitest'
import { setOfflineFlag } from './offline'
import {
  checkForUpdates,
  createProgressThrottle,
  getUpdateFeedUrl,
  getUpdateIntervalMinutes,
} from './updates'

const { folder, checkFeed } = await vi.hoisted(async () => {
  const { mkdtempSync } = await import('node:fs')
  const { tmpdir } = await import('node:os')
  return { folder: mkdtempSync(`${tmpdir()}/quorvix-`), checkFeed: vi.fn() }
})
vi.mock('electron', () => ({
  app: { isPackaged: false, getAppPath: () => folder },
  dialog: {},
  BrowserWindow: {},
}))
vi.mock('electron-updater', () => ({ autoUpdater: { checkForUpdates: checkFeed } }))

afterEach(() => vi.useRealTimers())

test.each([
  ['  https://updates.example/quorvix ', 'https://updates.example/quorvix/'],
  ['https://updates.example/quorvix/', 'https://updates.example/quorvix/'],
  [' ', getUpdateFeedUrl(undefined)],
  ['updates.example/quorvix', getUpdateFeedUrl(undefined)],
  [2030, getUpdateFeedUrl(undefined)],
])('for the setting %j, getUpdateFeedUrl returns the address %s', (setting, expected) => {
  expect(getUpdateFeedUrl(setting)).toBe(expected)
})

test.each([
  [0.5, 0.5],
  ['15', 15],
  [1_000_000, 34_560],
  ['often', 30],
  [0, 30],
  [-5, 30],
  [undefined, 30],
])('for the setting %j, getUpdateIntervalMinutes returns %d', (setting, minutes) => {
  expect(getUpdateIntervalMinutes(setting)).toBe(minutes)
})

test('download progress within the same whole percent is reported at most twice a second', () => {
  vi.useFakeTimers()
  const shouldReport = createProgressThrottle()
  const shouldReportAt = (ms: number, percent: number) => {
    vi.setSystemTime(10_000 + ms)
    return shouldReport(percent)
  }
  expect([
    shouldReportAt(0, 10.1),
    shouldReportAt(100, 10.9),
    shouldReportAt(200, 11),
    shouldReportAt(600, 11.5),
    shouldReportAt(700, 11.6),
  ]).toEqual([true, false, true, false, true])
})

const updateInfo = { version: '2.0.0', releaseDate: '2030-01-02', releaseNotes: null }
const manifest = { version: '2.0.0', date: '2030-01-02', body: '' }

test.each([
  ['finished', () => Promise.resolve(['setup.exe']), true],
  ['failed', () => Promise.reject(new Error('disk full')), false],
  ['still running', () => new Promise(() => {}), false],
])(
  'checkForUpdates returns downloaded = true only if the download has finished: %s',
  async (_title, download, downloaded) => {
    checkFeed.mockImplementationOnce(async () => ({
      isUpdateAvailable: true,
      updateInfo,
      downloadPromise: download(),
    }))
    expect(await checkForUpdates()).toEqual({ couldUpdate: true, downloaded, manifest })
  },
)

test("if the update server can't be reached, checkForUpdates returns couldUpdate = false", async () => {
  checkFeed.mockRejectedValueOnce(new Error('no network'))
  expect(await checkForUpdates()).toEqual({ couldUpdate: false })

  checkFeed.mockClear()
  await setOfflineFlag(true)
  expect(await checkForUpdates()).toEqual({ couldUpdate: false })
  expect(checkFeed).not.toHaveBeenCalled()
})
