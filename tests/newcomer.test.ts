import type { Page } from 'playwright'
import { afterAll, expect, test, vi } from 'vitest'
import { demoAccount } from '../sandbox/engine/samples/demo-account.ts'
import { clickToClose } from './closing-click.ts'
import { installClient } from './installed-client.ts'

const client = installClient('remote_addr: http://localhost/\n')
afterAll(client.remove)

/**
 * Starts the client. Returns the pages of its main window and of its tray, and a promise that resolves when
 * the client has ended.
 */
async function start() {
  const ended = client.run({ LANGUAGE: 'en_US' })
  const pages = await client.openPages()
  const find = (end: string) => vi.waitUntil(() => pages().find((page) => page.url().includes(end)))
  return { ended, main: await find('.html'), tray: await find('#tray') }
}

const isShown = (page: Page) => page.evaluate(() => window.desktopBridge?.ipc.invoke('window-is-focused'))

test('after a restart, the client still uses the workspace, language and theme that the user selected', async () => {
  const { ended, main, tray } = await start()
  await tray.getByRole('menuitem', { name: 'Quit' }).waitFor()
  await main.getByPlaceholder('Enter account').fill(demoAccount.phone)
  await main.getByPlaceholder('Enter password').fill(demoAccount.password)
  await main.getByRole('checkbox', { name: 'Check means' }).check()
  await main.getByRole('button', { name: 'Login', exact: true }).click()
  await main.getByRole('button', { name: '个人空间' }).click()
  await main.waitForURL('**/index.html#/**')

  await main.getByRole('button', { name: '个人空间' }).click()
  await main.getByRole('button', { name: '东方贸易' }).click()
  await main.getByRole('button', { name: 'Setting', exact: true }).click()
  await main.getByText('General settings').click()
  await main.getByText('Dark', { exact: true }).click()
  await main.getByTitle('English').click()
  await main.getByText('简体中文').click()
  await main.getByText('常规设置').waitFor()
  await main.keyboard.press('Escape')

  await main.getByRole('button', { name: '关闭' }).click()
  await main.getByText('最小化到系统托盘').click()
  await main.getByRole('button', { name: '确 定' }).click()
  await vi.waitFor(async () => expect(await isShown(main)).toBe(false))
  await tray.getByAltText('Quorvix').click()
  await vi.waitFor(async () => expect(await isShown(main)).toBe(true))
  await clickToClose(tray.getByRole('menuitem', { name: '退出' }))
  expect((await ended).code).toBe(0)
  await client.stop()

  const again = await start()
  await again.main.waitForURL('**/index.html#/**')
  await again.main.getByRole('button', { name: '东方贸易' }).waitFor()
  await expect.poll(() => again.main.locator('html').getAttribute('class')).toContain('dark')
  await again.main.getByRole('button', { name: '关闭' }).click()
  expect(await again.main.getByRole('radio', { name: '最小化到系统托盘' }).isChecked()).toBe(true)
})
