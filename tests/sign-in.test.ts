import type { Page } from 'playwright'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { installClient } from './installed-client.ts'

const client = installClient('remote_addr: http://localhost/\n')
let page: Page

const button = (name: string) => page.getByRole('button', { name })

async function signIn(password: string): Promise<void> {
  await page.getByPlaceholder('Enter account').fill('13800000000')
  await page.getByPlaceholder('Enter password').fill(password)
  await page.getByRole('checkbox', { name: 'Check means' }).check()
  await page.getByRole('button', { name: 'Login', exact: true }).click()
}

beforeAll(async () => {
  void client.run({ LANGUAGE: 'en_US' })
  const pages = await client.openPages()
  page = await vi.waitUntil(() => pages().find((one) => one.url().endsWith('/boot.html')))
})

afterAll(client.remove)

test('if the user signs in and reloads the page, the same workspace and screen are shown again', async () => {
  await signIn('wrong')
  await page.getByText('The account or the password is wrong').waitFor()

  await signIn('Quorvix2026')
  await button('专业空间').click()
  await page.waitForURL('**/index.html#/actuator/robots')
  await page.goto(page.url().replace('robots', 'scheduleTasks'))
  await page.reload()
  await button('专业空间 Professional').waitFor()
  expect(page.url()).toContain('#/actuator/scheduleTasks')
})

test('if the user has no permissions in a workspace, a reload opens the sign-in page with "No permission"', async () => {
  await button('专业空间 Professional').click()
  await button('北山科技').click()
  await page.getByText('No permission').waitFor()
  await page.reload()
  await page.waitForURL('**/boot.html?code=403')
  await page.getByText('No permission').waitFor()
})

test('the user can start offline mode without an account, and return to the sign-in page', async () => {
  // Add unsaved work of another user to the session storage. It stays there in offline mode, so the client
  // must not ask whether this work may be lost.
  await page.evaluate(() => sessionStorage.setItem('unsaved ["1","task"]', '{"text":"","replaces":[]}'))
  await button('Use Offline').click()
  await page.waitForURL('**/index.html#/designer/**')
  await button('本地空间').waitFor()

  await page.getByText('Offline').click()
  await page.getByText('Exit Offline Mode').click()
  await page.getByRole('dialog').getByRole('button').last().click()
  await page.waitForURL('**/boot.html')
  await button('Use Offline').waitFor()
})
