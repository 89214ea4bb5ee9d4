import type { DesktopBridge, PageRequest } from '@common/channels'
import type { ShowDialogOptions } from '@common/client-sdk'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { utilsManager } from './utils-manager'
import { WindowManager } from './window-manager'

/** All messages that the page has sent to Electron's main process, in their order. */
let messages: unknown[][]
/**
 * The results that Electron's main process returns in this test. The keys are the channels of the messages.
 */
let answers: Record<string, unknown>
const listeners = new Map<string, (event: unknown, payload: never) => void>()

const bridge: DesktopBridge = {
  ipc: {
    async invoke(channel, ...args) {
      messages.push([channel, ...args])
      const answer = answers[channel]
      if (answer instanceof Error) throw answer
      return answer as never
    },
    send: (channel, ...args) => void messages.push([channel, ...args]),
    sendTo: () => {},
    on: (channel, listener) => void listeners.set(channel, listener),
    off: (channel, listener) => void (listeners.get(channel) === listener && listeners.delete(channel)),
  },
  globalShortcut: { register: vi.fn(), unregister: vi.fn(), unregisterAll: vi.fn() },
  clipboard: {
    readText: async () => '',
    async writeText(text) {
      messages.push(['clipboard', text])
      return true
    },
  },
}

const windows = new WindowManager(bridge)
const utils = utilsManager(bridge)

beforeEach(() => {
  messages = []
  answers = {}
  vi.spyOn(console, 'log').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
})

afterEach(() => {
  vi.restoreAllMocks()
  localStorage.clear()
})

const asked = () =>
  messages.map(([channel]) => channel).filter((channel) => !String(channel).includes('-is-'))

test.each([
  [{ 'window-is-maximized': true }, false, false, ['window-unmaximize', 'window-center']],
  [{ 'window-is-maximized': true }, true, true, ['window-maximize']],
  [{ 'window-is-minimized': true }, false, true, ['window-restore', 'window-maximize']],
  [{ 'window-is-maximized': new Error('gone') }, false, true, ['window-maximize']],
])('a window with %o, maximised by force: %s', async (state, force, maximized, channels) => {
  answers = state
  expect(await windows.maximizeWindow(force)).toBe(maximized)
  expect(asked()).toEqual(channels)
})

test('a maximised window is restored before it is minimised', async () => {
  answers = { 'window-is-maximized': true, 'window-minimize': true }
  expect(await windows.minimizeWindow()).toBe(true)
  expect(asked()).toEqual(['window-restore', 'window-minimize'])
})

test('a new window is titled by its label, and its closing is told to its opener alone', async () => {
  answers = { ipcCreateWindow: 7 }
  const closed = vi.fn()
  expect(await windows.createWindow({ url: '/a', label: 'batch', title: '' }, closed)).toBe(7)
  expect(messages).toEqual([['ipcCreateWindow', { url: '/a', label: 'batch', title: 'batch' }]])
  const tell = listeners.get('window-close') as (event: unknown, id: number) => void
  tell({}, 8)
  expect(closed).not.toHaveBeenCalled()
  tell({}, 7)
  expect(closed).toHaveBeenCalledExactlyOnceWith()
})

test('windows are placed in the pixels that the shell reckons in', async () => {
  vi.spyOn(screen, 'availWidth', 'get').mockReturnValue(1920)
  vi.spyOn(screen, 'availHeight', 'get').mockReturnValue(1040)
  await windows.setWindowPosition(300, 150)
  await windows.setWindowSize({ width: 800 })
  windows.minLogWindow(true)
  windows.minLogWindow(false)
  expect(messages).toEqual([
    ['window-set-device-position', 300, 150],
    ['window-set-size', 800, 1000, undefined],
    ['window-set-size', 32, 128, undefined],
    ['window-set-position', 1886, 910],
    ['window-set-size', 360, 128, undefined],
    ['window-set-position', 1558, 910],
  ])

  messages = []
  vi.spyOn(screen, 'availLeft', 'get').mockReturnValue(-2560)
  vi.spyOn(screen, 'availTop', 'get').mockReturnValue(-200)
  windows.minLogWindow(true)
  expect(messages[1], 'on a monitor to the left').toEqual(['window-set-position', -674, 710])
})

test('a window that did not take the focus is asked once more', async () => {
  vi.useFakeTimers()
  answers = { 'window-focus': false }
  await windows.foucsWindow()
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()
  expect(asked()).toEqual(['window-focus', 'window-focus'])
})

test('the facts about the application have fallbacks', async () => {
  const facts = () => Promise.all([utils.getAppVersion(), utils.getUserPath(), utils.getBuildInfo()])
  expect(await facts()).toEqual(['latest', '', 'Build by Electron '])
  expect(await utils.getSystemEnv()).toBe('')
  localStorage.setItem('appRuntimeInfo', '{"appVersion":')
  expect(await facts()).toEqual(['latest', '', 'Build by Electron '])
  await expect(utils.getSystemEnv()).rejects.toThrow()
  const record = {
    appVersion: '1.2.0',
    shellVersion: '45.8.2',
    release: '10.0.19045',
    platform: 'win32',
    arch: 'x64',
  }
  localStorage.setItem('appRuntimeInfo', JSON.stringify(record))
  expect(await facts()).toEqual(['1.2.0', '', 'Build by Electron 45.8.2'])
  expect(await utils.getSystemEnv()).toBe('10.0.19045 win32 x64 ')
})

test.each<[ShowDialogOptions, string[], object[]?]>([
  [
    { file_type: 'file', filters: ['.xlsx', 'csv'] },
    ['openFile'],
    [{ name: '', extensions: ['xlsx', 'csv'] }],
  ],
  [{ file_type: 'file', multiple: true }, ['openFile', 'multiSelections']],
  [{ file_type: 'files', filters: [] }, ['openFile', 'multiSelections']],
  [{ file_type: 'folder', multiple: true }, ['openDirectory']],
])('the dialog for %o', async (options, properties, filters) => {
  await utils.showDialog(options)
  expect(messages).toEqual([['open-dialog', { title: '选择文件目录', defaultPath: '', properties, filters }]])
})

test('a path is opened with forward slashes and left on the clipboard', async () => {
  answers = { 'open-path': true }
  await utils.shellopen('C:\\Robots\\a b')
  expect(messages).toEqual([
    ['clipboard', 'C:/Robots/a b'],
    ['open-path', 'C:/Robots/a b'],
  ])
  answers = { 'open-path': new Error('No such file') }
  await expect(utils.shellopen('x')).rejects.toThrow('No such file')
})

test("the browsers' extensions are found in the work folder", async () => {
  answers = { 'open-path': true }
  localStorage.setItem(
    'appRuntimeInfo',
    JSON.stringify({ appPath: 'D:\\Quorvix\\Quorvix.exe', workPath: 'D:\\data' }),
  )
  await utils.openPlugins()
  expect(messages.at(-1)).toEqual([
    'open-path',
    'D:/data/python_core/Lib/site-packages/rozovovidor/browser_plugin/plugins',
  ])

  answers = { 'open-path': new Error('No such folder') }
  await expect(utils.openPlugins()).rejects.toThrow('No such folder')
})

test('the shell hears whether the page decides on a request, and then its decision', async () => {
  const request = (name: PageRequest) => listeners.get(name)?.({}, true as never)
  const closing = vi.fn()
  const closingOfPlugin = vi.fn()
  const stopListening = [
    windows.onWindowClose(closing),
    windows.onWindowClose(closingOfPlugin),
    windows.onLeaveRequest(async () => false),
  ]
  request('window-close-confirm')
  request('leave-request')
  await vi.waitFor(() =>
    expect(messages).toEqual([
      ['request-heard', 'window-close-confirm', true],
      ['request-heard', 'leave-request', true],
      ['leave-consent', false],
    ]),
  )
  for (const stop of stopListening) stop()
  request('window-close-confirm')
  request('leave-request')
  expect(messages.slice(3)).toEqual([
    ['request-heard', 'window-close-confirm', false],
    ['request-heard', 'leave-request', false],
  ])
  expect(closing).toHaveBeenCalledOnce()
  expect(closingOfPlugin).toHaveBeenCalledOnce()
})

test('the managers arrive with the bridge', async () => {
  await import('./index')
  expect(window.WindowManager).toBeUndefined()
  window.desktopBridge = bridge
  await vi.waitFor(() => expect(window.UtilsManager?.getAppEnv()).toBe('desktop'))
})
