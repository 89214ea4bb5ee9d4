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

const getSentCommands = () =>
  messages.map(([channel]) => channel).filter((channel) => !String(channel).includes('-is-'))

test.each([
  [{ 'window-is-maximized': true }, false, false, ['window-unmaximize', 'window-center']],
  [{ 'window-is-maximized': true }, true, true, ['window-maximize']],
  [{ 'window-is-minimized': true }, false, true, ['window-restore', 'window-maximize']],
  [{ 'window-is-maximized': new Error('gone') }, false, true, ['window-maximize']],
])(
  'if the window state is %o and the parameter force is %s, maximizeWindow returns %s',
  async (state, force, maximized, channels) => {
    answers = state
    expect(await windows.maximizeWindow(force)).toBe(maximized)
    expect(getSentCommands()).toEqual(channels)
  },
)

test('if the window is maximised, minimizeWindow restores the window first', async () => {
  answers = { 'window-is-maximized': true, 'window-minimize': true }
  expect(await windows.minimizeWindow()).toBe(true)
  expect(getSentCommands()).toEqual(['window-restore', 'window-minimize'])
})

test('createWindow calls onClose only if the new window was closed, not another window', async () => {
  answers = { ipcCreateWindow: 7 }
  const closed = vi.fn()
  expect(await windows.createWindow({ url: '/a', label: 'batch', title: '' }, closed)).toBe(7)
  expect(messages).toEqual([['ipcCreateWindow', { url: '/a', label: 'batch', title: 'batch' }]])
  const reportClosedWindow = listeners.get('window-close') as (event: unknown, id: number) => void
  reportClosedWindow({}, 8)
  expect(closed).not.toHaveBeenCalled()
  reportClosedWindow({}, 7)
  expect(closed).toHaveBeenCalledExactlyOnceWith()
})

test('minLogWindow moves the log window to the bottom right corner of its monitor', async () => {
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
  expect(messages[1], 'position on a monitor to the left of the main monitor').toEqual([
    'window-set-position',
    -674,
    710,
  ])
})

test("if a window doesn't get the focus, the client tries to focus this window again", async () => {
  vi.useFakeTimers()
  answers = { 'window-focus': false }
  await windows.foucsWindow()
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()
  expect(getSentCommands()).toEqual(['window-focus', 'window-focus'])
})

test('if the stored information about the client is missing, getAppVersion returns "latest"', async () => {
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
])(
  'for the options %o, showDialog opens a file dialog with the properties %j',
  async (options, properties, filters) => {
    await utils.showDialog(options)
    expect(messages).toEqual([
      ['open-dialog', { title: '选择文件目录', defaultPath: '', properties, filters }],
    ])
  },
)

test('shellopen replaces the backslashes in a path with slashes before it opens the path', async () => {
  answers = { 'open-path': true }
  await utils.shellopen('C:\\Robots\\a b')
  expect(messages).toEqual([
    ['clipboard', 'C:/Robots/a b'],
    ['open-path', 'C:/Robots/a b'],
  ])
  answers = { 'open-path': new Error('No such file') }
  await expect(utils.shellopen('x')).rejects.toThrow('No such file')
})

test("openPlugins opens the folder of the browser extensions in the client's work folder", async () => {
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

test('if the main process asks to close the page, the page replies whether it has a close listener', async () => {
  const request = (name: PageRequest) => listeners.get(name)?.({}, true as never)
  const onClose = vi.fn()
  const onCloseOfPlugin = vi.fn()
  const stopListening = [
    windows.onWindowClose(onClose),
    windows.onWindowClose(onCloseOfPlugin),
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
  expect(onClose).toHaveBeenCalledOnce()
  expect(onCloseOfPlugin).toHaveBeenCalledOnce()
})

test('the client SDK defines its global objects as soon as window.desktopBridge exists', async () => {
  await import('./index')
  expect(window.WindowManager).toBeUndefined()
  window.desktopBridge = bridge
  await vi.waitFor(() => expect(window.UtilsManager?.getAppEnv()).toBe('desktop'))
})
