import axios, { AxiosError, type AxiosResponse, type InternalAxiosRequestConfig } from 'axios'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { message } from '@/foundation/page/feedback'
import { http_default } from '@/foundation/transport/http'
import { createDeferred } from '@/foundation/helpers/promises'
import { useUserSetting } from './user-setting'
import { defaultUserSetting } from './user-setting-format'

const settingFile = './.setting.json'

/**
 * The simulated state of the engine: the files in its work folder, and whether the client starts with the
 * operating system.
 */
let files: Map<string, string>
let autostart: boolean
/** The engine's response when auto-start is switched on or off. */
let switchResponse: object | null
/** How often the engine has received a request to write a file. */
let writes: number
/**
 * The paths of requests that fail, with their HTTP status. If the status is undefined, the engine doesn't
 * respond.
 */
let failures: Map<string, number | undefined>
/** The HTTP status with which the engine rejects reading a missing file. */
let missingStatus: number
/** If set, the next request to write a file is only answered after this promise is fulfilled. */
let disk: Promise<void> | undefined

function createResponseData(path: string, body: { path: string; content: string }): unknown {
  switch (path) {
    case 'file/read':
      return new Blob([files.get(body.path) ?? ''])
    case 'file/write':
      return files.set(body.path, body.content)
    case 'window/auto_start/check':
      return { autostart }
    default:
      autostart = path === 'window/auto_start/enable'
      return switchResponse
  }
}

async function engine(config: InternalAxiosRequestConfig): Promise<AxiosResponse> {
  const path = config.url?.replace('/scheduler/', '') ?? ''
  const body = JSON.parse(config.data ?? '{}')
  if (path === 'file/write') {
    writes++
    const isWritten = disk
    disk = undefined
    await isWritten
  }
  const answer = { status: 200, statusText: '', headers: {}, config }
  const status = path === 'file/read' && !files.has(body.path) ? missingStatus : failures.get(path)
  if (status === 200) return { ...answer, data: new Blob(['{"code":"5001","msg":"Busy","data":null}']) }
  if (status || failures.has(path)) {
    const response = status ? { ...answer, status, data: null } : undefined
    throw new AxiosError('Failed', undefined, config, undefined, response)
  }
  const data = createResponseData(path, body)
  return { ...answer, data: data instanceof Blob ? data : { code: '000000', data } }
}

const stored = () => JSON.parse(files.get(settingFile) ?? 'null')
const store = (setting: object) => files.set(settingFile, JSON.stringify(setting))

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
  files = new Map()
  failures = new Map()
  missingStatus = 404
  autostart = false
  switchResponse = { tips: 'Done' }
  writes = 0
  setActivePinia(createPinia())
  axios.defaults.adapter = engine
  http_default.init()
  http_default.resolveReadyPromise()
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('if there is no settings file, the first change saves all default settings, too', async () => {
  const settings = useUserSetting()
  expect(settings.userSetting).toEqual(defaultUserSetting)
  await settings.changeCommonConfig('hideDetailLogWindow', true)
  expect(settings.openLogModalAfterRun).toBe(false)
  expect(stored()).toEqual({
    ...defaultUserSetting,
    commonSetting: { ...defaultUserSetting.commonSetting, hideDetailLogWindow: true },
  })
})

test('saving one setting keeps all other settings in the file, even unknown ones', async () => {
  const ownParts = {
    shortcutConfig: { run: { value: 'F6', text: 'F6' } },
    aiModelConfig: { model: 'llama', apiKey: 'protected' },
    laterPart: [1, { two: 2 }],
  }
  store({ ...ownParts, commonSetting: { autoSave: false, startupSettings: true, later: 1 }, videoForm: null })
  const settings = useUserSetting()
  await settings.saveUserSetting({ msgNotifyForm: { mail: 'a@b.c' } })
  await vi.waitFor(() => expect(settings.userSetting.commonSetting.startupSettings).toBe(false))
  await settings.changeCommonConfig('closeMainPage', true)
  expect(stored()).toEqual({
    ...defaultUserSetting,
    ...ownParts,
    commonSetting: { ...defaultUserSetting.commonSetting, autoSave: false, closeMainPage: true, later: 1 },
    msgNotifyForm: { mail: 'a@b.c' },
  })
})

/**
 * Advances the fake time until the engine has received a write request. Reading a blob takes real time, so a
 * fixed number of steps might not be enough.
 */
const waitUntilWritten = () => vi.waitUntil(() => vi.advanceTimersByTime(2000) && writes > 0, 10_000)

test.each([
  ["doesn't respond", undefined, 600_000],
  ['responds with the HTTP status 500', 500, 8000],
  ['responds with the HTTP status 503', 503, 8000],
  ['responds with the error code 5001', 200, 8000],
])(
  "if the settings file can't be read because the engine %s, changed settings are saved later",
  async (_, status, time) => {
    const before = {
      shortcutConfig: { run: { value: 'F6', text: 'F6' } },
      commonSetting: { autoSave: false },
    }
    store(before)
    failures.set('file/read', status)
    const settings = useUserSetting()
    const saved = settings.changeCommonConfig('closeMainPage', true)
    expect(settings.userSetting.commonSetting.closeMainPage).toBe(true)
    await vi.advanceTimersByTimeAsync(time)
    expect([stored(), writes]).toEqual([before, 0])

    failures.clear()
    await waitUntilWritten()
    await saved
    expect(stored()).toMatchObject({ ...before, commonSetting: { autoSave: false, closeMainPage: true } })
    expect(settings.userSetting).toEqual(stored())
  },
)

test.each([500, 200])(
  'if reading the settings file always fails with the status %s, changes are saved to a new file',
  async (status) => {
    missingStatus = status
    const saved = useUserSetting().changeCommonConfig('closeMainPage', true)
    await waitUntilWritten()
    await saved
    expect(stored()).toMatchObject({ commonSetting: { closeMainPage: true, autoSave: true } })
  },
)

test("if the settings file is temporarily unreadable, the next save doesn't delete its other settings", async () => {
  const shortcutConfig = { run: { value: 'F6', text: 'F6' } }
  store({ shortcutConfig })
  failures.set('file/read', 500)
  const settings = useUserSetting()
  const loaded = settings.load()
  await vi.advanceTimersByTimeAsync(60_000)
  await loaded
  expect(settings.userSetting.shortcutConfig).toEqual({})

  failures.clear()
  await settings.changeCommonConfig('closeMainPage', true)
  expect(stored()).toMatchObject({ shortcutConfig, commonSetting: { closeMainPage: true } })
})

test.each(['{"commonSetting": {"auto', '["no settings"]', 'null'])(
  'if the settings file contains invalid text, this text is copied to another file: %s',
  async (text) => {
    files.set(settingFile, text)
    await useUserSetting().changeCommonConfig('closeMainPage', true)
    expect(stored()).toMatchObject({ commonSetting: { closeMainPage: true, autoSave: true } })
    expect([...files.values()]).toContain(text)
  },
)

test('if the user changes two settings quickly, both are saved even if the first save is slow', async () => {
  const written = createDeferred()
  disk = written.promise
  const settings = useUserSetting()
  const saves = [
    settings.changeCommonConfig('closeMainPage', true),
    settings.changeCommonConfig('hideLogWindow', true),
  ]
  await vi.advanceTimersByTimeAsync(1000)
  written.resolve()
  await Promise.all(saves)
  expect(stored()).toMatchObject({ commonSetting: { closeMainPage: true, hideLogWindow: true } })
})

test('if saving a setting fails, the next save also includes this setting', async () => {
  const settings = useUserSetting()
  failures.set('file/write', 500)
  await expect(settings.changeCommonConfig('closeMainPage', true)).rejects.toThrow()
  failures.clear()
  await settings.changeCommonConfig('hideLogWindow', true)
  expect(stored()).toMatchObject({ commonSetting: { closeMainPage: true, hideLogWindow: true } })
})

test("if the engine doesn't respond, the client repeats saving the settings until the engine responds", async () => {
  const toast = vi.spyOn(message, 'error')
  const settings = useUserSetting()
  failures.set('file/write', undefined)
  await expect(settings.changeCommonConfig('closeMainPage', true)).rejects.toThrow()
  await vi.advanceTimersByTimeAsync(20_000)
  expect([writes, toast.mock.calls.length]).toEqual([4, 1])

  failures.clear()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(stored()).toMatchObject({ commonSetting: { closeMainPage: true } })
  expect(writes).toBe(5)
})

test('the auto-start setting changes only if the engine accepts the change', async () => {
  store({ commonSetting: { startupSettings: true, autoSave: false } })
  failures.set('window/auto_start/check', 500)
  const settings = useUserSetting()
  await settings.load()
  expect(settings.userSetting.commonSetting).toMatchObject({ startupSettings: true, autoSave: false })

  failures.clear()
  await settings.changeCommonConfig('startupSettings', false)
  expect(settings.userSetting.commonSetting.startupSettings).toBe(false)

  switchResponse = null
  await settings.changeCommonConfig('startupSettings', true)
  expect(settings.userSetting.commonSetting.startupSettings).toBe(true)
  await settings.changeCommonConfig('startupSettings', false)

  failures.set('window/auto_start/enable', 500)
  await expect(settings.changeCommonConfig('startupSettings', true)).rejects.toThrow()
  expect(settings.userSetting.commonSetting.startupSettings).toBe(false)
})
