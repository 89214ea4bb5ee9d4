import type { SchedulerEvent } from '@common/engine-events'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { installFakeServer } from '@/account/fake-service'
import { message } from '@/foundation/page/feedback'
import { utilsManager } from '@/foundation/platform/platform'
import { createDeferred } from '@/foundation/helpers/promises'
import BootPage from './BootPage.vue'

vi.mock('@/foundation/platform/platform', async (importOriginal) => ({
  ...(await importOriginal<typeof import('@/foundation/platform/platform')>()),
  isBrowserEnv: false,
}))

let sendEngineEvent: (event: SchedulerEvent) => void

beforeEach(async () => {
  sessionStorage.clear()
  localStorage.removeItem('route_port')
  await page.viewport(1280, 750)
  vi.spyOn(console, 'log').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
  installFakeServer({})
  vi.spyOn(utilsManager, 'invoke').mockResolvedValue(true)
  vi.spyOn(utilsManager, 'listenEvent').mockImplementation((channel, callback: (payload: string) => void) => {
    if (channel === 'scheduler-event') {
      sendEngineEvent = (event) => callback(btoa(JSON.stringify(event).replace(/[^ -~]/g, escapeCharacter)))
    }
    return () => {}
  })
})
afterEach(() => {
  vi.restoreAllMocks()
  message.destroy()
  history.replaceState(null, '', location.pathname)
})

const escapeCharacter = (text: string) => `\\u${text.charCodeAt(0).toString(16).padStart(4, '0')}`
const config = { offline_mode: false, app_auth_type: 'uap', app_edition: 'saas' }
const open = (given = config) =>
  render(BootPage, { props: { config: given }, global: { plugins: [createPinia()] } })
const accountField = page.getByPlaceholder('Enter account')

test('the start page shows the progress while the engine starts, and then the sign-in form', async () => {
  open()
  sendEngineEvent({ type: 'sync', msg: { msg: '正在解压Python包', step: 30 } })
  await expect.element(page.getByText('Unpacking the engine (the first start takes')).toBeVisible()
  sendEngineEvent({ type: 'sync', msg: { msg: '', step: 60 } })
  await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '60')
  await expect.element(page.getByText('Unpacking the engine')).toBeVisible()

  sendEngineEvent({ type: 'sync_cancel', msg: { route_port: 14000 } })
  await expect.element(accountField).toBeVisible()
  expect(localStorage.getItem('authBaseUrl')).toBe('http://localhost:14000/api')
})

test('if the engine restarts on another port, the registration form uses this port and keeps its text', async () => {
  sessionStorage.setItem('launch', '1')
  const requestedPaths = installFakeServer({ '/rpa-auth/login-status': false })
  open()
  await page.getByRole('button', { name: 'Register Now' }).click()
  const nameField = page.getByPlaceholder('Enter your name')
  await nameField.fill('Ann')
  sendEngineEvent({ type: 'sync_cancel', msg: { route_port: 14001 } })
  await expect.poll(() => localStorage.getItem('authBaseUrl')).toBe('http://localhost:14001/api')
  await expect.element(nameField).toHaveValue('Ann')
  expect(requestedPaths).toEqual(['/rpa-auth/login-status'])
})

test('if the engine restarts after a connection error, the client continues the existing session', async () => {
  sessionStorage.setItem('launch', '1')
  const answers: Record<string, unknown> = {
    '/rpa-auth/login-status': new Error('Network Error'),
    '/rpa-auth/tenant/list': [],
  }
  const requestedPaths = installFakeServer(answers)
  open()
  await expect.element(page.getByText('The service does not answer')).toBeVisible()
  answers['/rpa-auth/login-status'] = true
  sendEngineEvent({ type: 'sync_cancel', msg: { route_port: 14000 } })
  await expect.poll(() => requestedPaths).toContain('/rpa-auth/tenant/list')
})

test('if the window becomes narrow, the sign-in form keeps the typed text', async () => {
  sessionStorage.setItem('launch', '1')
  open()
  await accountField.fill('138')
  await page.viewport(768, 750)
  await expect.element(page.getByRole('heading', { name: 'Automate Tasks' })).not.toBeInTheDocument()
  await expect.element(accountField).toHaveValue('138')
})

test.each([
  ['403', 'No permission'],
  ['900001', 'Your session has ended'],
])(
  'if the sign-in page is opened with the error code %s, the page shows the message "%s"',
  async (code, reason) => {
    sessionStorage.setItem('launch', '1')
    history.replaceState(null, '', `?code=${code}`)
    open()
    await expect.element(page.getByText(reason)).toBeVisible()
  },
)

test("if the client can't switch to offline mode, the previous workspace is selected again", async () => {
  sessionStorage.setItem('launch', '1')
  localStorage.setItem('tenantId', '8')
  const answer = createDeferred<true>()
  vi.mocked(utilsManager.invoke).mockReturnValue(answer.promise)
  open()
  await page.getByRole('button', { name: 'Use Offline' }).click()
  await expect.element(page.getByRole('button', { name: 'Switching' })).toBeVisible()
  expect(localStorage.getItem('tenantId')).toBe('1')

  answer.reject(new Error('The engine does not stop'))
  await expect.element(page.getByText('Failed to enter offline mode')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Use Offline' })).toBeEnabled()
  expect(localStorage.getItem('tenantId')).toBe('8')
})

test('if the client starts in offline mode, the workspace for offline use is selected', async () => {
  sessionStorage.setItem('launch', '1')
  localStorage.setItem('tenantId', '8')
  history.replaceState(null, '', '?code=manual')
  const requestedPaths = installFakeServer({ '/rpa-auth/login-status': true, '/rpa-auth/tenant/list': [] })
  open({ ...config, offline_mode: true })
  expect(localStorage.getItem('tenantId')).toBe('1')
  await expect.poll(() => requestedPaths).toEqual(['/rpa-auth/login-status', '/rpa-auth/tenant/list'])
})
