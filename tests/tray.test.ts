import type { Page } from 'playwright'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { InvokeChannel } from '@common/channels'
import { clickToClose } from './closing-click.ts'
import { installClient } from './installed-client.ts'

const client = installClient('remote_addr: http://localhost/\n')
let pages: () => Page[]
let main: Page
let tray: Page

const find = (end: string) => vi.waitUntil(() => pages().find((page) => page.url().endsWith(end)))
const entries = () => tray.getByRole('menuitem').allTextContents()
const choose = (name: string) => tray.getByRole('menuitem', { name }).click()
const ask = (channel: InvokeChannel, argument?: unknown) =>
  main.evaluate(
    ([name, value]) => Reflect.apply(window.desktopBridge!.ipc.invoke, undefined, [name, value]),
    [channel, argument] as const,
  )

async function answerBox(title: string, button: string): Promise<void> {
  const box = await find('#box')
  await expect.poll(() => box.title()).toBe(title)
  await clickToClose(box.getByRole('button', { name: button }))
}

beforeAll(async () => {
  void client.run({ LANGUAGE: 'en_US' })
  pages = await client.openPages()
  main = await find('/boot.html')
  tray = await find('#tray')
  await main.evaluate(() => {
    const heard: string[] = []
    Object.assign(window, { heard })
    for (const channel of ['stop_task', 'exit_scheduling_mode'] as const) {
      window.desktopBridge?.ipc.on(channel, () => heard.push(channel))
    }
  })
})

afterAll(client.remove)

test('the normal menu and the icon hide and show the main window', async () => {
  await expect.poll(entries).toEqual(['Show', 'Hide', 'Quit'])
  await choose('Hide')
  await vi.waitFor(async () => expect(await ask('window-is-focused')).toBe(false))
  await tray.getByAltText('Quorvix').click()
  await vi.waitFor(async () => expect(await ask('window-is-focused')).toBe(true))
})

test('scheduling mode is left through the tray, each step after its box', async () => {
  const heard = () => main.evaluate(() => Reflect.get(window, 'heard'))
  await ask('tray_change', { mode: 'scheduling', status: 'busy' })
  const busy = ['Scheduling mode (running)', 'Stop the running task', 'Leave scheduling mode', 'Quit Quorvix']
  await vi.waitFor(async () => expect(await entries()).toEqual(busy))

  await choose('Stop the running task')
  await answerBox('Stop task', 'Cancel')
  expect([await entries(), await heard()]).toEqual([busy, []])

  await choose('Stop the running task')
  await answerBox('Stop task', 'OK')
  await vi.waitFor(async () => expect((await entries())[0]).toBe('Scheduling mode (idle)'))

  await choose('Leave scheduling mode')
  await answerBox('Leave scheduling mode', 'OK')
  await vi.waitFor(async () => expect(await entries()).toContain('Show'))
  await expect.poll(heard).toEqual(['stop_task', 'exit_scheduling_mode'])
})
