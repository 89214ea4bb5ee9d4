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

test('requests wait for the gate, which stays open for the later pages of the window', async () => {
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
])('on a machine set to %s the first start says %s', async (locale, text) => {
  const page = await openPage(locale)
  expect(await page.locator('h1').textContent()).toBe(text)
})

test('a change of language shows at once and lasts; no language is loaded before it is shown', async () => {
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

test('a process is saved and read back', async () => {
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

test('a run is followed on its socket to its end', async () => {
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

test('an upload tells its progress, and the file arrives whole', async () => {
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

test('a data table tells of its changes until the watching ends', async () => {
  const events = await page.evaluate(async (robotId) => {
    const { openDataTable, subscribeDataTable, updateDataTableCells } = window.foundation.resource
    const { active_sheet: sheet } = await openDataTable(robotId)
    const events: unknown[] = []
    const change = (value: string) => updateDataTableCells(robotId, [{ sheet, row: 0, col: 0, value }])
    const told = new Promise<void>((resolve) => {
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
    await told
    await change('second')
    const table = await openDataTable(robotId)
    return [...events, table.sheets[0]?.data[0]?.[0]]
  }, robotId)
  expect(events).toEqual(['file_changed', 'second'])
})

test('the browsers are listed in their own order with what the engine knows of them', async () => {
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

type End = 'resolved' | 'envelope' | 'whole answer' | 'transport error'

/** Sends a request from the page, and returns how it ended: successfully, or with which kind of error. */
const getOutcome = (options: object) =>
  page.evaluate(
    (options) =>
      window.foundation.http.post('/scheduler/picker/start', {}, options).then(
        (): End => 'resolved',
        (reason): End =>
          reason.isAxiosError ? 'transport error' : 'status' in reason ? 'whole answer' : 'envelope',
      ),
    options,
  )

interface Case {
  answer: Omit<PreparedAnswer, 'path'>
  options?: object
  end: End
  toast?: string
  departure?: string
}

const quiet = { toast: false }
const cases: Record<string, Case> = {
  'a success code': { answer: { body: { code: '0000' } }, end: 'resolved' },
  'a success code as number': { answer: { body: { code: 200 } }, end: 'resolved' },
  'another code': { answer: { body: { code: 0, message: '忙' } }, end: 'envelope', toast: '忙' },
  'another code, quietly': { answer: { body: { code: '9', msg: '忙' } }, options: quiet, end: 'envelope' },
  'a rejected code': { answer: { body: { code: '500', msg: '错' } }, end: 'whole answer', toast: '错' },
  'no envelope': { answer: { body: '<p>' }, end: 'envelope', toast: '服务异常' },
  'a code to sign in again': {
    answer: { body: { code: '401', message: '请登录' } },
    end: 'envelope',
    toast: '请登录',
    departure: '/boot.html?code=401',
  },
  'a code to sign in again, quietly': {
    answer: { body: { code: '900001' } },
    options: quiet,
    end: 'envelope',
    toast: '登录失效，请重新登录',
    departure: '/boot.html?code=900001',
  },
  'such a code as number': { answer: { body: { code: 401, msg: '错' } }, end: 'envelope', toast: '错' },
  'a redirection beside a success code': {
    answer: { body: { code: '0000', ret: 302 } },
    end: 'resolved',
    departure: '/boot.html?code=0000',
  },
  'a redirection as text': { answer: { body: { code: '0000', ret: '302' } }, end: 'resolved' },
  'status 403': { answer: { status: 403 }, end: 'transport error', toast: '无权限，请联系管理员！' },
  'status 401': { answer: { status: 401 }, end: 'transport error', toast: '401 Unauthorized' },
  'status 500, quietly': { answer: { status: 500 }, options: quiet, end: 'transport error' },
  'no answer': {
    answer: { isSilent: true },
    options: { timeout: 300 },
    end: 'transport error',
    toast: '网络异常，检查是否联网',
  },
}

test.each(Object.entries(cases))('%s', async (_name, { answer, options = {}, end, toast, departure }) => {
  await prepare({ path: '/scheduler/picker/start', ...answer })
  expect(await getOutcome(options)).toBe(end)
  expect(await toasts()).toEqual(toast ? [toast] : [])
  await vi.waitFor(() => expect(departures).toEqual(departure ? [departure] : []))
  // A page opens the sign-in page only once. So load the page again, because the next test case may also
  // expect this.
  if (departure) await load(page)
})

test('the service gets what it expects of a request', async () => {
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

test('a file that cannot be read is no content', async () => {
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

test.each<[name: string, answer: Omit<PreparedAnswer, 'path'>, told: string[]]>([
  [
    'events',
    { headers: eventStream, body: 'event: a\ndata: 1\n\ndata: 2\ndata: 3\n\n' },
    ['a 1', ' 2\n3', 'end'],
  ],
  ['a failure status', { status: 404, body: { msg: 'no' } }, ['HTTP 404']],
  ['an envelope', { body: { msg: ' busy ' } }, ['busy']],
  ['an error record', { body: { error: { message: 'x' } } }, ['x']],
  ['a page', { body: '<p>' }, ['响应不是事件流（text/plain; charset=utf-8）']],
])('a stream that is answered with %s', async (_name, answer, told) => {
  await prepare({ path: '/scheduler/datatable/stream', ...answer })
  const heard = await page.evaluate(
    (url) =>
      new Promise<string[]>((resolve) => {
        const heard: string[] = []
        const close = (last: string) => resolve([...heard, last])
        window.foundation.sseClient.get(
          url,
          ({ event = '', data }) => void heard.push(`${event} ${data}`),
          (error) => close(error instanceof Error ? error.message : ''),
          { onEnd: () => close('end') },
        )
      }),
    `${engineUrl}/scheduler/datatable/stream`,
  )
  expect(heard).toEqual(told)
})

test('a socket passes on what concerns its listener, and keeps itself alive', async () => {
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
  const heard = await page.evaluate(async (port) => {
    // Remove the stored port of the engine, because the socket would use it instead of `port`.
    localStorage.removeItem('route_port')
    const options = { port, isHeart: true, heartTime: 50, noInitCreat: true }
    const socket = new window.foundation.SocketClient('picker/picker', options)
    const heard: unknown[] = [socket.OPTIONS.url, String(socket.send({ channel: 'early' }))]
    const twoBeats = new Promise<void>((resolve) =>
      socket.bindMessage((message) => (String(message).includes('beats') ? resolve() : heard.push(message))),
    )
    socket.bindMessage(undefined)
    socket.bindClose(() => heard.push('closed'))
    socket.create(() => heard.push('open'))
    await twoBeats
    socket.destroy()
    await new Promise((resolve) => setTimeout(resolve, 50))
    return heard
  }, port)
  server.close()
  expect(heard).toEqual([
    `ws://127.0.0.1:${port}/picker/picker`,
    'Error: 没有连接到服务器，无法推送',
    'open',
    '{"channel":"flow","data":{"line":1}}',
    { key: 'success', data: '{}' },
  ])
  expect(new Set(sent)).toEqual(new Set(['{"channel":"ping"}']))
})

test('an engine that restarts is found again, and a socket gives up when its budget is spent', async () => {
  const sockets = await page.evaluateHandle(() => {
    const follow = (reconnectCount: number) => {
      const options = { reconnectCount, reconnectDelay: 300 }
      const socket = new window.foundation.SocketClient('scheduler/executor/run/none', options)
      const log: string[] = []
      socket.bindOpen(() => log.push('open'))
      socket.bindClose(() => log.push(`${socket.OPTIONS.reconnectCount} left`))
      return log
    }
    return { patient: follow(-1), brief: follow(1) }
  })
  const logs = () => sockets.jsonValue()
  await vi.waitFor(async () => expect(await logs()).toEqual({ patient: ['open'], brief: ['open'] }))

  await stopEngine()
  expect(await getOutcome({})).toBe('transport error')
  expect(await toasts()).toEqual(['网络异常，检查是否联网'])
  await vi.waitFor(async () => expect((await logs()).brief).toEqual(['open', '0 left', '0 left']))

  await startEngine()
  await vi.waitFor(async () => expect((await logs()).patient.at(-1)).toBe('open'))
  expect(await getOutcome({})).toBe('resolved')
  expect((await logs()).brief).toHaveLength(3)
})
