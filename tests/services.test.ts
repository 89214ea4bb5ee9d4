import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, type Page, chromium } from 'playwright'
import { build } from 'vite'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { WebSocketServer } from 'ws'
import { EMIT_MARKER, ENGINE_MODULE } from '../common/engine-events.ts'
import { clientOf } from '../sandbox/engine/client-of.ts'
import type { PreparedAnswer, SeenRequest } from '../sandbox/engine/http/test-controls.ts'
import { demoAccount } from '../sandbox/engine/samples/demo-account.ts'
import { print } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { findChromium } from '../sandbox/host/find-chromium.mjs'
import { aliases, pagesPort, sandboxFolder } from '../scripts/paths.ts'

const origin = `http://localhost:${pagesPort}`
const robotId = '1700000000000000'

const workFolder = mkdtempSync(join(tmpdir(), 'quorvix-services-'))
const files = new Map<string, string | Uint8Array>()
let engine: ChildProcess
/**
 * Address of the engine. The engine can't always use its default port, because a client that is running on
 * this computer may already use it.
 */
let engineUrl: string
let browser: Browser
let page: Page
/** Paths of other pages that the tested page has tried to open, such as the sign-in page. */
let departures: string[]

async function startEngine(): Promise<void> {
  const started = spawn(process.execPath, [join(sandboxFolder, 'engine.mjs'), '-m', ENGINE_MODULE], {
    cwd: workFolder,
    env: { ...process.env, QUORVIX_TEST_CONTROLS: '1' },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  engine = started
  const [message] = await once(started.stdout, 'data')
  const event = JSON.parse(Buffer.from(String(message).slice(EMIT_MARKER.length), 'base64').toString())
  engineUrl = `http://localhost:${event.msg.route_port}`
}

async function stopEngine(): Promise<void> {
  engine.kill()
  await once(engine, 'exit')
}

async function ask(path: string, body?: object): Promise<Response> {
  const headers = { 'Content-Type': 'application/json' }
  return fetch(engineUrl + path, body && { method: 'POST', headers, body: JSON.stringify(body) })
}

const prepare = (answer: PreparedAnswer) => ask('/test/answer', answer)

async function getSeenRequests(path: string): Promise<SeenRequest[]> {
  const seen: SeenRequest[] = await (await ask('/test/requests')).json()
  return seen.filter(({ method, url }) => method !== 'OPTIONS' && url.startsWith(path))
}

async function signIn(): Promise<void> {
  const auth = async (path: string, body?: object) =>
    (await (await ask(`/api/rpa-auth/${path}`, body)).json()).data
  const tempToken = await auth('pre-authenticate', { loginType: 'PASSWORD', ...demoAccount })
  const [personal] = await auth(`tenant/list?tempToken=${tempToken}`)
  await auth('login', { tempToken, tenantId: personal.id })
}

async function buildPage(): Promise<void> {
  const results = await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: aliases },
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      target: 'chrome140',
      lib: { entry: join(import.meta.dirname, 'services-page.ts'), formats: ['es'], fileName: 'page' },
    },
  })
  for (const result of [results].flat()) {
    if (!('output' in result)) continue
    for (const file of result.output) {
      files.set(file.fileName, file.type === 'chunk' ? file.code : file.source)
    }
  }
}

async function openPage(locale = 'zh-CN'): Promise<Page> {
  const context = await browser.newContext({ locale })
  await context.addInitScript((port) => localStorage.setItem('route_port', port), new URL(engineUrl).port)
  await context.route(`${origin}/**`, (route) => {
    const { pathname } = new URL(route.request().url())
    const file = files.get(pathname.slice(1))
    if (file) return route.fulfill({ contentType: 'text/javascript', body: Buffer.from(file) })
    if (pathname === '/') {
      const body = '<div id="app"></div><script type="module" src="/page.js"></script>'
      return route.fulfill({ contentType: 'text/html', body })
    }
    departures.push(route.request().url().slice(origin.length))
    // With this status, the browser stays on the current page.
    return route.fulfill({ status: 204 })
  })
  const opened = await context.newPage()
  await load(opened)
  return opened
}

async function load(opened: Page): Promise<void> {
  await opened.goto(origin)
  await opened.waitForFunction(() => 'foundation' in window)
}

const toasts = () => page.locator('.ant-message-notice-content').allTextContents()

beforeAll(async () => {
  await Promise.all([startEngine(), buildPage()])
  await signIn()
  browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--disable-features=LocalNetworkAccessChecks'],
  })
  page = await openPage()
  await page.evaluate(() => window.foundation.http.resolveReadyPromise())
})

afterAll(async () => {
  await browser.close()
  await stopEngine()
  rmSync(workFolder, { recursive: true })
})

beforeEach(async () => {
  departures = []
  await page.evaluate(() => window.foundation.clearToasts())
  await ask('/test/reset', {})
})

test('the HTTP client sends no request until resolveReadyPromise has been called', async () => {
  const page = await openPage()
  const sent = page.evaluate(() => window.foundation.http.get('/scheduler/credential/list'))
  await page.waitForTimeout(200)
  expect(await getSeenRequests('/scheduler')).toEqual([])
  await page.evaluate(() => window.foundation.http.resolveReadyPromise())
  await sent
  await page.reload()
  await page.waitForFunction(() => 'foundation' in window)
  await page.evaluate(() => window.foundation.http.get('/scheduler/credential/list'))
  expect(await getSeenRequests('/scheduler')).toHaveLength(2)
})

test.each([
  ['zh-TW', '好'],
  ['en-GB', 'OK'],
  ['de-DE', '好'],
])(
  'if the browser language is %s, the client translates "OK" as "%s" at its first start',
  async (locale, text) => {
    const page = await openPage(locale)
    expect(await page.locator('h1').textContent()).toBe(text)
  },
)

test('if the user changes the language, the page shows the new language at once and after a reload', async () => {
  const page = await openPage()
  const loaded: string[] = []
  page.on('request', (request) => loaded.push(request.url()))
  await page.reload()
  const title = page.locator('h1')
  await vi.waitFor(async () => expect(await title.textContent()).toBe('好'))
  expect(loaded.filter((url) => url.includes('en-US'))).toEqual([])
  await page.evaluate(() => window.foundation.i18next.changeLanguage('en-US'))
  await vi.waitFor(async () => expect(await title.textContent()).toBe('OK'))
  loaded.length = 0
  await page.reload()
  expect(await title.textContent()).toBe('OK')
  expect(loaded.filter((url) => url.includes('zh-CN'))).toEqual([])
})

test('getProcessJson returns the same flow that saveProcess has saved', async () => {
  const { saved, read } = await page.evaluate(async (robotId) => {
    const { resource } = window.foundation
    const [main] = await resource.getProcessModuleList({ robotId })
    const process = { robotId, processId: main!.resourceId }
    const saved = JSON.stringify([{ id: 'bh1', alias: '等待 "3" 秒' }])
    await resource.saveProcess({ ...process, processJson: saved })
    return { saved, read: await resource.getProcessJson(process) }
  }, robotId)
  expect(read).toBe(saved)
})

test('the WebSocket of a run reports all states of the run, from task_start to task_end', async () => {
  const robot = await storeRobot(clientOf(Number(new URL(engineUrl).port)), 'Greeting', [print('hello')])
  const statuses = await page.evaluate(async (project_id) => {
    const { resource, SocketClient } = window.foundation
    const url = await resource.runExecutor({ project_id, project_name: '', jwt: '', hide_log_window: true })
    const socket = new SocketClient('', { url, isHeart: true })
    return new Promise<string[]>((resolve) => {
      const statuses: string[] = []
      socket.bindMessage((message) => {
        if (typeof message !== 'string') throw new Error('Reports come as text')
        statuses.push(JSON.parse(message).data.status)
        if (/^task_(end|error)$/.test(statuses.at(-1) ?? '')) resolve(statuses)
      })
    })
  }, robot.robotId)
  expect(statuses).toEqual(['task_start', 'init', 'start', 'res', 'task_end'])
})

test('uploadFile reports its progress and uploads the complete file', async () => {
  const content = Buffer.alloc(3_000_000, '截图')
  const { fileId, steps } = await page.evaluate(async (text) => {
    const file = new File([text], '截图.txt')
    const steps: (number | undefined)[] = []
    const fileId = await window.foundation.resource.uploadFile(
      { file },
      { onUploadProgress: ({ progress }) => steps.push(progress) },
    )
    return { fileId, steps }
  }, content.toString())
  expect(steps.at(-1)).toBe(1)
  const download = await ask(`/api/resource/file/download?fileId=${fileId}`)
  expect(content.equals(Buffer.from(await download.arrayBuffer()))).toBe(true)
})

test('subscribeDataTable reports changes of the data table until the subscription is aborted', async () => {
  const events = await page.evaluate(async (robotId) => {
    const { openDataTable, subscribeDataTable, updateDataTableCells } = window.foundation.resource
    const { active_sheet: sheet } = await openDataTable(robotId)
    const events: unknown[] = []
    const change = (value: string) => updateDataTableCells(robotId, [{ sheet, row: 0, col: 0, value }])
    const notified = new Promise<void>((resolve) => {
      const watching = subscribeDataTable(robotId, ({ event }) => {
        events.push(event)
        watching.abort()
        resolve()
      })
    })
    while (!events.length) {
      await change('first')
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
    await notified
    await change('second')
    const table = await openDataTable(robotId)
    return [...events, table.sheets[0]?.data[0]?.[0]]
  }, robotId)
  expect(events).toEqual(['file_changed', 'second'])
})

test('loadBrowserPlugins returns the browsers that client and engine support, with their plug-in state', async () => {
  const path = '/scheduler/browser/plugins'
  const chrome = { installed: true, latest: false, installed_version: '1.0.3', browser_installed: true }
  await prepare({
    path: `${path}/get_support`,
    body: { code: '0000', data: { browsers: ['firefox', 'ie', 'chrome'] } },
  })
  await prepare({ path: `${path}/check_status`, body: { code: '0000', data: { chrome } } })
  expect(await page.evaluate(() => window.foundation.loadBrowserPlugins())).toMatchObject([
    { type: 'chrome', isInstall: true, isNewest: false, installVersion: '1.0.3', browserInstalled: true },
    { type: 'firefox', isInstall: false, isNewest: true, installVersion: '' },
  ])
  await prepare({ path: `${path}/get_support`, body: { code: '0000', data: { browsers: [] } } })
  expect(await page.evaluate(() => window.foundation.loadBrowserPlugins())).toEqual([])
  expect((await getSeenRequests(path)).map(({ body }) => body)).toEqual([
    undefined,
    { browsers: ['chrome', 'firefox'] },
    undefined,
  ])
})

type Outcome =
  | 'resolved'
  | 'rejected with the response body'
  | 'rejected with the whole response'
  | 'rejected with an AxiosError'

/** Sends a request from the page, and returns how it ended: successfully, or with which kind of error. */
const getOutcome = (options: object) =>
  page.evaluate(
    (options) =>
      window.foundation.http.post('/scheduler/picker/start', {}, options).then(
        (): Outcome => 'resolved',
        (reason): Outcome =>
          reason.isAxiosError
            ? 'rejected with an AxiosError'
            : 'status' in reason
              ? 'rejected with the whole response'
              : 'rejected with the response body',
      ),
    options,
  )

interface Case {
  answer: Omit<PreparedAnswer, 'path'>
  options?: object
  end: Outcome
  toast?: string
  departure?: string
}

const withoutErrorMessage = { toast: false }
const cases: Record<string, Case> = {
  'the code "0000"': { answer: { body: { code: '0000' } }, end: 'resolved' },
  'the code 200 as a number': { answer: { body: { code: 200 } }, end: 'resolved' },
  'an unknown code': {
    answer: { body: { code: 0, message: '忙' } },
    end: 'rejected with the response body',
    toast: '忙',
  },
  'an unknown code, with the option toast: false': {
    answer: { body: { code: '9', msg: '忙' } },
    options: withoutErrorMessage,
    end: 'rejected with the response body',
  },
  'the code "500"': {
    answer: { body: { code: '500', msg: '错' } },
    end: 'rejected with the whole response',
    toast: '错',
  },
  'HTML instead of JSON': {
    answer: { body: '<p>' },
    end: 'rejected with the response body',
    toast: '服务异常',
  },
  'the code "401", which opens the sign-in page': {
    answer: { body: { code: '401', message: '请登录' } },
    end: 'rejected with the response body',
    toast: '请登录',
    departure: '/boot.html?code=401',
  },
  'the code "900001", which always shows a message': {
    answer: { body: { code: '900001' } },
    options: withoutErrorMessage,
    end: 'rejected with the response body',
    toast: '登录失效，请重新登录',
    departure: '/boot.html?code=900001',
  },
  'the code 401 as a number': {
    answer: { body: { code: 401, msg: '错' } },
    end: 'rejected with the response body',
    toast: '错',
  },
  'the code "0000" and the redirection 302': {
    answer: { body: { code: '0000', ret: 302 } },
    end: 'resolved',
    departure: '/boot.html?code=0000',
  },
  'the code "0000" and the redirection "302" as a string': {
    answer: { body: { code: '0000', ret: '302' } },
    end: 'resolved',
  },
  'the HTTP status 403': {
    answer: { status: 403 },
    end: 'rejected with an AxiosError',
    toast: '无权限，请联系管理员！',
  },
  'the HTTP status 401': {
    answer: { status: 401 },
    end: 'rejected with an AxiosError',
    toast: '401 Unauthorized',
  },
  'the HTTP status 500, with the option toast: false': {
    answer: { status: 500 },
    options: withoutErrorMessage,
    end: 'rejected with an AxiosError',
  },
  'no response before the timeout': {
    answer: { isSilent: true },
    options: { timeout: 300 },
    end: 'rejected with an AxiosError',
    toast: '网络异常，检查是否联网',
  },
}

test.each(Object.entries(cases))(
  'http.post resolves only if the response contains a success code: %s',
  async (_name, { answer, options = {}, end, toast, departure }) => {
    await prepare({ path: '/scheduler/picker/start', ...answer })
    expect(await getOutcome(options)).toBe(end)
    expect(await toasts()).toEqual(toast ? [toast] : [])
    await vi.waitFor(() => expect(departures).toEqual(departure ? [departure] : []))
    // A page opens the sign-in page only once. So load the page again, because the next test case may also
    // expect this.
    if (departure) await load(page)
  },
)

test('the HTTP client sends the current language, and null fields of a request body as empty strings', async () => {
  const answer = { body: { code: '0000' }, headers: { token: 'fresh' } }
  await prepare({ path: '/scheduler/picker/stop', ...answer })
  const token = await page.evaluate(async () => {
    const { http, i18next } = window.foundation
    const path = '/scheduler/picker/stop'
    await http.post(path, { none: null, unset: undefined, zero: 0, no: false, inner: { none: null } })
    await http.post(path)
    await i18next.changeLanguage('en-US')
    await http.postForm(path, { name: '流程 & 1', none: null })
    await http.postFormData(path, { name: '流程' }, { headers: { 'Content-Type': 'application/json' } })
    await http.get(path, { id: [1, 2], none: null }).catch(() => {})
    await i18next.changeLanguage('zh-CN')
    return sessionStorage.getItem('tokenValue')
  })
  expect(token).toBe('fresh')
  const seen = await getSeenRequests('/scheduler/picker/stop')
  expect(seen.map(({ headers }) => headers['accept-language'])).toEqual([
    'zh-CN',
    'zh-CN',
    'en-US',
    'en-US',
    'en-US',
  ])
  expect(seen.slice(0, 3).map(({ body }) => body)).toEqual([
    { none: '', unset: '', zero: 0, no: false, inner: { none: null } },
    undefined,
    { name: '流程 & 1', none: '' },
  ])
  expect(seen[3]?.headers['content-type']).toMatch(/^multipart\/form-data; boundary=/)
  expect(seen[4]?.url).toBe('/scheduler/picker/stop?id=1&id=2')
})

test("readEngineFile rejects with the HTTP status 404 if the file doesn't exist", async () => {
  const read = (path: string) =>
    page.evaluate(
      (path) =>
        window.foundation.resource.readEngineFile(path).then(
          (data) => data.text(),
          (error) => error.httpStatus,
        ),
      path,
    )
  await page.evaluate(() =>
    window.foundation.resource.writeEngineFile({ path: './notes.json', mode: 'w', content: '{"a":"中"}' }),
  )
  expect(await read('./notes.json')).toBe('{"a":"中"}')
  expect(await read('./missing.json')).toBe(404)
  expect(await toasts()).toEqual([])
})

const eventStream = { 'content-type': 'text/event-stream; charset=utf-8' }

test.each<[name: string, answer: Omit<PreparedAnswer, 'path'>, expected: string[]]>([
  [
    'two events',
    { headers: eventStream, body: 'event: a\ndata: 1\n\ndata: 2\ndata: 3\n\n' },
    ['a 1', ' 2\n3', 'end'],
  ],
  ['the HTTP status 404', { status: 404, body: { msg: 'no' } }, ['HTTP 404']],
  ['a JSON object with a message', { body: { msg: ' busy ' } }, ['busy']],
  ['a JSON object with an error', { body: { error: { message: 'x' } } }, ['x']],
  ['HTML instead of an event stream', { body: '<p>' }, ['响应不是事件流（text/plain; charset=utf-8）']],
])(
  'sseClient.get reports each event of an event stream, and an error for any other response: %s',
  async (_name, answer, expected) => {
    await prepare({ path: '/scheduler/datatable/stream', ...answer })
    const received = await page.evaluate(
      (url) =>
        new Promise<string[]>((resolve) => {
          const received: string[] = []
          const close = (last: string) => resolve([...received, last])
          window.foundation.sseClient.get(
            url,
            ({ event = '', data }) => void received.push(`${event} ${data}`),
            (error) => close(error instanceof Error ? error.message : ''),
            { onEnd: () => close('end') },
          )
        }),
      `${engineUrl}/scheduler/datatable/stream`,
    )
    expect(received).toEqual(expected)
  },
)

test('SocketClient does not pass pong messages, error messages and invalid JSON to its listener', async () => {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  const sent: string[] = []
  server.on('connection', (socket) => {
    socket.on('message', (text) => sent.push(String(text)) === 2 && socket.send('{"data":{"beats":2}}'))
    socket.send('{"channel":"pong"}')
    socket.send('{"channel":"error","data":"hidden"}')
    socket.send('no json')
    socket.send('{"channel": "flow", "data": {"line": 1}}')
    socket.send('{"key":"success","data":"{}"}')
  })
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const page = await openPage()
  const received = await page.evaluate(async (port) => {
    // Remove the stored port of the engine, because the socket would use it instead of `port`.
    localStorage.removeItem('route_port')
    const options = { port, isHeart: true, heartTime: 50, noInitCreat: true }
    const socket = new window.foundation.SocketClient('picker/picker', options)
    const received: unknown[] = [socket.OPTIONS.url, String(socket.send({ channel: 'early' }))]
    const twoBeats = new Promise<void>((resolve) =>
      socket.bindMessage((message) =>
        String(message).includes('beats') ? resolve() : received.push(message),
      ),
    )
    socket.bindMessage(undefined)
    socket.bindClose(() => received.push('closed'))
    socket.create(() => received.push('open'))
    await twoBeats
    socket.destroy()
    await new Promise((resolve) => setTimeout(resolve, 50))
    return received
  }, port)
  server.close()
  expect(received).toEqual([
    `ws://127.0.0.1:${port}/picker/picker`,
    'Error: 没有连接到服务器，无法推送',
    'open',
    '{"channel":"flow","data":{"line":1}}',
    { key: 'success', data: '{}' },
  ])
  expect(new Set(sent)).toEqual(new Set(['{"channel":"ping"}']))
})

test('if the engine restarts, SocketClient reconnects unless its number of attempts is used up', async () => {
  const sockets = await page.evaluateHandle(() => {
    const openSocket = (reconnectCount: number) => {
      const options = { reconnectCount, reconnectDelay: 300 }
      const socket = new window.foundation.SocketClient('scheduler/executor/run/none', options)
      const log: string[] = []
      socket.bindOpen(() => log.push('open'))
      socket.bindClose(() => log.push(`${socket.OPTIONS.reconnectCount} left`))
      return log
    }
    return { unlimited: openSocket(-1), limited: openSocket(1) }
  })
  const logs = () => sockets.jsonValue()
  await vi.waitFor(async () => expect(await logs()).toEqual({ unlimited: ['open'], limited: ['open'] }))

  await stopEngine()
  expect(await getOutcome({})).toBe('rejected with an AxiosError')
  expect(await toasts()).toEqual(['网络异常，检查是否联网'])
  await vi.waitFor(async () => expect((await logs()).limited).toEqual(['open', '0 left', '0 left']))

  await startEngine()
  await vi.waitFor(async () => expect((await logs()).unlimited.at(-1)).toBe('open'))
  expect(await getOutcome({})).toBe('resolved')
  expect((await logs()).limited).toHaveLength(3)
})
