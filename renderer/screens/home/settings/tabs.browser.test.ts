import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { Refusal } from '@/account/fake-service'
import { showTestPage } from '@/account/test-page'
import { useUserSetting } from '@/app/settings/user-setting'
import { http_default } from '@/foundation/transport/http'
import { settingCenter } from './setting-center'

const plugins = '/scheduler/browser/plugins'
const keys = '/api/rpa-openapi/api-keys'
const button = (name: string) => page.getByRole('button', { name, exact: true })
const shown = (text: string) => expect.element(page.getByText(text).last()).toBeVisible()

afterEach(() => void vi.restoreAllMocks())

async function openTab(name: string, answers: Record<string, unknown> = {}) {
  vi.spyOn(http_default, 'postBlob').mockResolvedValue({ code: '000000', data: new Blob() })
  const always = { [`${plugins}/get_support`]: { browsers: [] }, '/scheduler/window/auto_start/check': {} }
  const sent = await showTestPage({ ...always, ...answers })
  void settingCenter.open()
  await button(name).click()
  return sent
}

test('an open browser is closed only when the user agrees, and a failed installation can be repeated', async () => {
  const sent = await openTab('Plugin install', {
    [`${plugins}/get_support`]: { browsers: ['firefox'] },
    [`${plugins}/check_status`]: { firefox: { installed: false, latest: false } },
    [`${plugins}/check_running`]: { running: true },
    [`${plugins}/install`]: vi.fn().mockReturnValueOnce(new Refusal('No')),
  })
  await button('Intelligent Installation').click()
  await button('Cancel').click()
  await expect.element(button('Force Close')).not.toBeInTheDocument()
  await button('Intelligent Installation').click()
  await button('Force Close').click()
  await button('Re-Install').click()
  await shown('Firefox Browser plugin Install successful')
  await expect.element(button('Reinstall')).toBeInTheDocument()
  expect(sent(`${plugins}/install`)).toEqual([
    { op: 'brower_install_killBrower', browser: 'firefox' },
    { op: 'install', browser: 'firefox' },
  ])
})

test('browsers whose state could not be read are asked about again', async () => {
  let status: unknown = { firefox: { installed: true, latest: true } }
  await openTab('Plugin install', {
    [`${plugins}/get_support`]: { browsers: ['firefox'] },
    [`${plugins}/check_status`]: () => status,
  })
  await expect.element(button('Reinstall')).toBeVisible()
  await button('About').click()
  status = new Refusal('Busy')
  await button('Plugin install').click()
  await expect.element(button('Try again')).toBeVisible()
  await expect.element(button('Reinstall')).not.toBeInTheDocument()
  status = { firefox: { installed: false, latest: false } }
  await button('Try again').click()
  await expect.element(button('Intelligent Installation')).toBeVisible()
})

test('pending updates are offered until they are installed, and not for a day once put off', async () => {
  const DAY = 86_400_000
  const firefox = { installed: true, latest: false }
  const tries = [() => new Refusal('No'), () => (firefox.latest = true)]
  localStorage.setItem('browserPluginUpdateTimestamp', String(Date.now() - DAY))
  await openTab('Plugin install', {
    [`${plugins}/get_support`]: { browsers: ['firefox'] },
    [`${plugins}/check_status`]: { firefox },
    [`${plugins}/install_all_updates`]: () => tries.shift()?.(),
  })
  async function comeBack(): Promise<void> {
    await button('About').click()
    await button('Plugin install').click()
    await expect.element(button('Updates')).toBeVisible()
  }
  await button('Update Later').click()
  await comeBack()
  await expect.element(button('Update Now')).not.toBeInTheDocument()

  localStorage.removeItem('browserPluginUpdateTimestamp')
  await comeBack()
  await button('Update Now').click()
  await shown('The plugins could not be updated')
  await button('Update Now').click()
  await expect.element(button('Reinstall')).toBeVisible()
  await expect.element(button('Update Later')).not.toBeInTheDocument()
})

test('when the only credential of the last page is deleted, the page before it is shown', async () => {
  const all = Array.from({ length: 16 }, (_, index) => ({ name: `Login ${index + 1}.` }))
  await openTab('Voucher Management', {
    '/scheduler/credential/list': () => [...all],
    '/scheduler/credential/delete': () => all.pop(),
  })
  await page.getByTitle('2', { exact: true }).click()
  await shown('Login 16.')
  await button('Delete').click()
  await button('OK').click()
  await shown('Login 1.')
})

test('the recording settings save themselves, never without days, and also when the tab is left at once', async () => {
  await openTab('Run recording')
  await page.getByRole('switch').click()
  await page.getByRole('spinbutton').clear()
  await shown('Enter after how many days videos are deleted')
  await page.getByLabelText('Video file save path').fill('D:\\videos')
  await button('About').click()
  expect(useUserSetting().userSetting.videoForm).toMatchObject({
    enable: true,
    fileClearTime: 7,
    filePath: 'D:\\videos',
  })
})

test('a new shortcut is stored while its tab is still open', async () => {
  const sent = await openTab('Shortcut key')
  await page.getByRole('group', { name: 'Run', exact: true }).click()
  await userEvent.keyboard('{F6}')
  await expect.poll(() => JSON.stringify(sent('/scheduler/file/write'))).toContain('F6')
})

test('a key is created once, under a name that fits, and shown until its dialog is closed', async () => {
  const sent = await openTab('API keys', { [`${keys}/create`]: { api_key: 'the-whole-key' } })
  await button('Create API Key').click()
  await page.getByLabelText('Name').fill('a'.repeat(21))
  await button('Create').click()
  await shown('Please do not exceed 20 characters')
  await page.getByLabelText('Name').fill('a'.repeat(20))
  await button('Create').click()
  await expect.element(page.getByRole('textbox', { name: 'API Key' })).toHaveValue('the-whole-key')
  expect(sent(`${keys}/create`)).toEqual([{ name: 'a'.repeat(20) }])
  expect(sent(`${keys}/get`)).toHaveLength(2)
})

test.each([
  ['is taken', { exists: true }, 'Voucher name already exists'],
  ['can not be checked', new Refusal('Locked'), 'Validation failed'],
])('no credential is created under a name that %s', async (_, answer, complaint) => {
  const sent = await openTab('Voucher Management', { '/scheduler/credential/exists': answer })
  await button('Add Voucher').click()
  await page.getByLabelText('Password').fill('secret')
  await page.getByLabelText('Voucher Name').fill('Mail')
  await button('OK').click()
  await shown(complaint)
  expect(sent('/scheduler/credential/create')).toEqual([])
})
