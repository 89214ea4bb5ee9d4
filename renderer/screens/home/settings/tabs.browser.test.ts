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
const expectVisible = (text: string) => expect.element(page.getByText(text).last()).toBeVisible()

afterEach(() => void vi.restoreAllMocks())

async function openTab(name: string, answers: Record<string, unknown> = {}) {
  vi.spyOn(http_default, 'postBlob').mockResolvedValue({ code: '000000', data: new Blob() })
  const always = { [`${plugins}/get_support`]: { browsers: [] }, '/scheduler/window/auto_start/check': {} }
  const sent = await showTestPage({ ...always, ...answers })
  void settingCenter.open()
  await button(name).click()
  return sent
}

test('if Firefox is running, the extension is installed only after the user agrees to close Firefox', async () => {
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
  await expectVisible('Firefox Browser plugin Install successful')
  await expect.element(button('Reinstall')).toBeInTheDocument()
  expect(sent(`${plugins}/install`)).toEqual([
    { op: 'brower_install_killBrower', browser: 'firefox' },
    { op: 'install', browser: 'firefox' },
  ])
})

test("if the state of a browser extension can't be read, the settings show a button to try again", async () => {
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

test('if the user postpones an update of browser extensions, the settings hide the reminder for a day', async () => {
  const DAY = 86_400_000
  const firefox = { installed: true, latest: false }
  const installationResults = [() => new Refusal('No'), () => (firefox.latest = true)]
  localStorage.setItem('browserPluginUpdateTimestamp', String(Date.now() - DAY))
  await openTab('Plugin install', {
    [`${plugins}/get_support`]: { browsers: ['firefox'] },
    [`${plugins}/check_status`]: { firefox },
    [`${plugins}/install_all_updates`]: () => installationResults.shift()?.(),
  })
  async function reopenTab(): Promise<void> {
    await button('About').click()
    await button('Plugin install').click()
    await expect.element(button('Updates')).toBeVisible()
  }
  await button('Update Later').click()
  await reopenTab()
  await expect.element(button('Update Now')).not.toBeInTheDocument()

  localStorage.removeItem('browserPluginUpdateTimestamp')
  await reopenTab()
  await button('Update Now').click()
  await expectVisible('The plugins could not be updated')
  await button('Update Now').click()
  await expect.element(button('Reinstall')).toBeVisible()
  await expect.element(button('Update Later')).not.toBeInTheDocument()
})

test('if the user deletes the only credential on the last page, the list displays the previous page', async () => {
  const all = Array.from({ length: 16 }, (_, index) => ({ name: `Login ${index + 1}.` }))
  await openTab('Voucher Management', {
    '/scheduler/credential/list': () => [...all],
    '/scheduler/credential/delete': () => all.pop(),
  })
  await page.getByTitle('2', { exact: true }).click()
  await expectVisible('Login 16.')
  await button('Delete').click()
  await button('OK').click()
  await expectVisible('Login 1.')
})

test('if the user leaves the tab with the video settings right after a change, the change is still saved', async () => {
  await openTab('Run recording')
  await page.getByRole('switch').click()
  await page.getByRole('spinbutton').clear()
  await expectVisible('Enter after how many days videos are deleted')
  await page.getByLabelText('Video file save path').fill('D:\\videos')
  await button('About').click()
  expect(useUserSetting().userSetting.videoForm).toMatchObject({
    enable: true,
    fileClearTime: 7,
    filePath: 'D:\\videos',
  })
})

test('if the user presses a new shortcut in the settings, the shortcut is saved immediately', async () => {
  const sent = await openTab('Shortcut key')
  await page.getByRole('group', { name: 'Run', exact: true }).click()
  await userEvent.keyboard('{F6}')
  await expect.poll(() => JSON.stringify(sent('/scheduler/file/write'))).toContain('F6')
})

test('an API key can only be created with a name of at most 20 characters', async () => {
  const sent = await openTab('API keys', { [`${keys}/create`]: { api_key: 'the-whole-key' } })
  await button('Create API Key').click()
  await page.getByLabelText('Name').fill('a'.repeat(21))
  await button('Create').click()
  await expectVisible('Please do not exceed 20 characters')
  await page.getByLabelText('Name').fill('a'.repeat(20))
  await button('Create').click()
  await expect.element(page.getByRole('textbox', { name: 'API Key' })).toHaveValue('the-whole-key')
  expect(sent(`${keys}/create`)).toEqual([{ name: 'a'.repeat(20) }])
  expect(sent(`${keys}/get`)).toHaveLength(2)
})

test.each([
  ['the name is taken', { exists: true }, 'Voucher name already exists'],
  ["the server can't check the name", new Refusal('Locked'), 'Validation failed'],
])(
  "if the check of a credential's name fails (%s), an error appears and no credential is created",
  async (_, answer, errorText) => {
    const sent = await openTab('Voucher Management', { '/scheduler/credential/exists': answer })
    await button('Add Voucher').click()
    await page.getByLabelText('Password').fill('secret')
    await page.getByLabelText('Voucher Name').fill('Mail')
    await button('OK').click()
    await expectVisible(errorText)
    expect(sent('/scheduler/credential/create')).toEqual([])
  },
)
