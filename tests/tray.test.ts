import type { Page } from 'playwright'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { InvokeChannel } from '@common/channels'
import { installClient } from './installed-client.ts'
import { trayOf } from './tray-menu.ts'

const client = installClient('remote_addr: http://localhost/\n')
let pages: () => Page[]
let main: Page
let tray: Awaited<ReturnType<typeof trayOf>>

const findMain = () => pages().find((page) => page.url().endsWith('/boot.html'))

const invokeMainProcess = (channel: InvokeChannel, argument?: unknown) =>
  main.evaluate(
    ([name, value]) => Reflect.apply(window.desktopBridge!.ipc.invoke, undefined, [name, value]),
    [channel, argument] as const,
  )

beforeAll(async () => {
  void client.run({ LANGUAGE: 'en_US' })
  pages = await client.openPages()
  main = await vi.waitUntil(findMain)
  tray = await trayOf(pages)
  await main.evaluate(() => {
    const heard: string[] = []
    Object.assign(window, { heard })
    for (const channel of ['stop_task', 'exit_scheduling_mode'] as const) {
      window.desktopBridge?.ipc.on(channel, () => heard.push(channel))
    }
  })
})

afterAll(client.remove)

test('the tray menu can hide the main window, and a click on the tray icon shows the window again', async () => {
  await expect.poll(tray.entries).toEqual(['Show', 'Hide', 'Quit'])
  await tray.choose('Hide')
  await vi.waitFor(async () => expect(await invokeMainProcess('window-is-focused')).toBe(false))
  await tray.icon.click()
  await vi.waitFor(async () => expect(await invokeMainProcess('window-is-focused')).toBe(true))
})

test('in scheduling mode, the tray menu only stops the running task if the user confirms a dialog', async () => {
  const heard = () => main.evaluate(() => Reflect.get(window, 'heard'))
  await invokeMainProcess('tray_change', { mode: 'scheduling', status: 'busy' })
  const busy = [
    'Scheduling mode (running)',
    'Stop the running task',
    'Signed out: sign in again',
    'Leave scheduling mode',
    'Quit Quorvix',
  ]
  await expect.poll(tray.entries).toEqual(busy)

  await tray.choose('Stop the running task')
  await tray.answerBox('Stop task', 'Cancel')
  expect(await heard()).toEqual([])

  await tray.choose('Stop the running task')
  await tray.answerBox('Stop task', 'OK')
  await main.evaluate(() => window.desktopBridge?.ipc.send('window-hide'))
  await tray.choose('Leave scheduling mode')
  await tray.answerBox('Leave scheduling mode', 'OK')
  await expect.poll(() => invokeMainProcess('window-is-focused')).toBe(true)
  await expect.poll(heard).toEqual(['stop_task', 'exit_scheduling_mode'])
  expect(await tray.entries()).toEqual(busy)
  await invokeMainProcess('tray_change', { mode: 'normal' })
  await expect.poll(tray.entries).toContain('Show')
})

test('"Show" in the tray menu opens a new main window if only the log windows are still open', async () => {
  const logs = () => pages().filter((page) => page.url().includes('/logwin.html'))
  const openLog = { url: new URL('/logwin.html', main.url()).href, label: 'logwin' }
  await invokeMainProcess('ipcCreateWindow', openLog)
  await invokeMainProcess('ipcCreateWindow', openLog)
  await expect.poll(logs).toHaveLength(2)
  await main.evaluate(() => window.desktopBridge?.ipc.send('window-destroy'))
  await expect.poll(() => main.isClosed()).toBe(true)
  await tray.choose('Show')
  main = await vi.waitUntil(findMain)
  await main.waitForFunction(() => window.desktopBridge)
  await main.evaluate(() => window.desktopBridge?.ipc.send('window-close', { label: 'logwin' }))
  await expect.poll(logs).toEqual([])
})
