import { rmSync, writeFileSync } from 'node:fs'
import type { Page } from 'playwright'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { InvokeChannel, InvokeChannels } from '@common/channels'
import type { SchedulerEvent } from '@common/engine-events'
import { checkPythonRpaProcess } from '../main/engine/processes.ts'
import { installClient } from './installed-client.ts'

vi.mock('electron', () => ({ app: { isPackaged: false, getAppPath: () => '' } }))

const client = installClient('remote_addr: http://localhost/\n')
let ended: ReturnType<typeof client.run>
let pages: () => Page[]
let main: Page

/** Sends a request from a page to the client's main process, and returns the response. */
function invokeMainProcess<C extends InvokeChannel>(
  page: Page,
  channel: C,
  ...args: Parameters<InvokeChannels[C]>
) {
  return page.evaluate(`desktopBridge.ipc.invoke(...${JSON.stringify([channel, ...args])})`)
}

const close = (page: Page) => page.evaluate(() => window.desktopBridge?.ipc.send('window-close', {}))

/**
 * Makes a page record the messages that it receives from the main process. `getMessages` returns these
 * messages.
 */
function recordMessages(page: Page): Promise<void> {
  return page.evaluate(() => {
    const heard: unknown[] = []
    Object.assign(window, { heard })
    for (const channel of ['w2w', 'scheduler-event', 'window-close'] as const) {
      window.desktopBridge?.ipc.on(channel, (_event, payload) => heard.push(payload))
    }
  })
}

const getMessages = (page: Page): Promise<unknown[]> => page.evaluate(() => Reflect.get(window, 'heard'))

/** Waits until an engine has started and the main window knows its port. */
async function waitForEngine(): Promise<void> {
  await vi.waitFor(async () => {
    const payloads = (await getMessages(main)).filter((payload) => typeof payload === 'string')
    const events: SchedulerEvent[] = payloads.map((payload) => JSON.parse(atob(payload)))
    expect(events).toContainEqual({ type: 'sync_cancel', msg: { route_port: expect.any(Number) } })
  })
}

beforeAll(async () => {
  ended = client.run()
  pages = await client.openPages()
  main = await vi.waitUntil(() => pages().find((page) => page.url().endsWith('/boot.html')))
  await recordMessages(main)
})

afterAll(client.remove)

test("the engine is started when the first page has loaded, and the page receives the engine's port", async () => {
  await invokeMainProcess(main, 'main_window_onload')
  await waitForEngine()
})

test('if the client is already running, a second start exits with code 0, and the engine keeps running', async () => {
  const second = await client.run()
  expect(second.code).toBe(0)
  expect(await checkPythonRpaProcess(client.confPath)).toBe(true)
  expect(await invokeMainProcess(main, 'window-is-focused')).toBe(true)
})

test('a message between windows is only forwarded if it contains the real name of the sending window', async () => {
  const open = (url: string) => invokeMainProcess(main, 'ipcCreateWindow', { url, label: 'userform-17' })
  await expect(open('https://example.com/')).rejects.toThrow('Only pages of the client')

  const id = await open(`${main.url()}?password=hidden`)
  const form = await vi.waitUntil(() => pages().find((page) => page.url().endsWith('hidden')))
  await form.waitForLoadState()
  await expect
    .poll(() => form.evaluate(() => history.length), {
      message: 'the new window has no previous page in its history',
    })
    .toBe(1)
  await recordMessages(form)

  const order = { from: 'main', target: 'userform-17', type: 'show', data: { secret: 'hidden' } }
  await invokeMainProcess(main, 'w2w', order)
  await vi.waitFor(async () => expect(await getMessages(form)).toEqual([order]))

  const answer = { from: 'userform', target: 'main', type: 'userFormSave', data: [1] }
  await invokeMainProcess(form, 'w2w', { ...answer, from: 'record' })
  await invokeMainProcess(form, 'w2w', answer)
  await vi.waitFor(async () => expect(await getMessages(main)).toContainEqual(answer))
  expect(await getMessages(main)).not.toContainEqual({ ...answer, from: 'record' })

  await close(form)
  await vi.waitFor(async () => expect((await getMessages(main)).filter((one) => one === id)).toHaveLength(1))
  expect(client.log()).not.toContain('hidden')
})

test("if the page of a window can't be loaded, the log doesn't contain the query string of the URL", async () => {
  const url = new URL('missing.html?password=hidden', main.url()).href
  await invokeMainProcess(main, 'ipcCreateWindow', { url, label: 'logwin' })
  await vi.waitFor(() => expect(client.log()).toContain('Failed to load URL'))
  expect(client.log()).not.toContain('hidden')
  await main.evaluate(() => window.desktopBridge?.ipc.send('window-close', { label: 'logwin' }))
})

test("readFile returns the text of a file, or the file's bytes if the encoding is null", async () => {
  const path = `${client.work}/bytes.bin`
  writeFileSync(path, Uint8Array.of(65, 0, 255))
  const read = await main.evaluate(async (file) => {
    const bytes = await window.UtilsManager?.readFile(file, null)
    return [bytes instanceof Uint8Array && [...bytes], await window.UtilsManager?.readFile(file)]
  }, path)
  expect(read).toEqual([[65, 0, 255], 'A\0\uFFFD'])
})

test('protect-secret returns null if the computer has no key store for encrypting secrets', async () => {
  expect(await invokeMainProcess(main, 'protect-secret', 'sk-1')).toBeNull()
})

test('if the user switches offline mode on or off, the main window reloads and uses the new mode', async () => {
  for (const [channel, offline] of [
    ['enter-offline', true],
    ['exit-offline', false],
  ] as const) {
    const started = main.waitForEvent('load')
    void invokeMainProcess(main, channel).catch(() => {})
    await started
    // The page only gets to this state after a new engine has started.
    if (offline) await main.waitForURL('**/index.html#/**')
    else await main.locator('input').first().waitFor()
    expect(await invokeMainProcess(main, 'get-app-config')).toMatchObject({ offline_mode: offline })
  }
})

test('if a script tries to open an external website, the main window stays on the current page', async () => {
  const address = main.url()
  await main.evaluate(() => location.assign('https://example.com/'))
  await main.waitForTimeout(300)
  expect(main.url()).toBe(address)
})

test('if the main page crashes, the client loads the page again and closes the dialogs of running robots', async () => {
  const crashed = main
  const openWindow = async (query: string) => {
    await invokeMainProcess(main, 'ipcCreateWindow', {
      url: new URL(`smartcompickmenu.html?${query}`, main.url()).href,
    })
    return vi.waitUntil(() => pages().find((page) => page.url().endsWith(query)))
  }
  const question = await openWindow('reply=17')
  const toolbar = await openWindow('toolbar')
  const cdp = await crashed.context().newCDPSession(crashed)
  cdp.send('Page.crash').catch(() => {})
  main = await vi.waitUntil(() =>
    pages().find((page) => page !== crashed && page.url().endsWith('/boot.html')),
  )
  await main.locator('input').first().waitFor()
  expect(client.log()).toContain('The page of window main is gone: crashed')
  expect([question, toolbar].map((page) => page.isClosed())).toEqual([true, false])
  await close(toolbar)
})

test('if the last window is closed, the client stops the engine and exits with code 0', async () => {
  await close(main)
  expect((await ended).code).toBe(0)
  expect(await checkPythonRpaProcess(client.confPath)).toBe(false)
})

test.each([
  ['is missing', undefined],
  ['contains invalid YAML', 'key: [1'],
])(
  'if conf.yaml %s, the client exits with an error that contains the path of this file',
  async (_what, conf) => {
    const broken = installClient(conf)
    const { code, output } = await broken.run()
    expect(code).toBe(1)
    expect(output).toContain(
      `FATAL: Failed to load config file at ${broken.resources}/conf.yaml. App cannot start.`,
    )
    expect(output).toContain(`无法读取配置文件 ${broken.confPath}`)
    await broken.remove()
  },
)

test("if the work folder isn't writable, the client exits with an error that contains the folder's path", async () => {
  const broken = installClient('')
  rmSync(broken.work, { recursive: true })
  writeFileSync(broken.work, 'a file stands in its place')
  const { code, output } = await broken.run()
  expect(code).toBe(1)
  expect(output).toContain(`无法写入工作目录 ${broken.work}`)
  rmSync(broken.work)
  await broken.remove()
})
