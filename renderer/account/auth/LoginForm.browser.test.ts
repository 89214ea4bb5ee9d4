import axios, { AxiosError, type InternalAxiosRequestConfig } from 'axios'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { utilsManager } from '@/foundation/platform/platform'
import { createDeferred } from '@/foundation/helpers/promises'
import LoginForm from './LoginForm.vue'

const phone = '13800000000'
const password = 'Quorvix2026'
const home = { id: '7', name: 'Home', tenantType: 'personal' }
const office = { id: '8', name: 'Office', tenantType: 'enterprise_pro' }

/**
 * The responses of the fake server, by path. Each value is either the `data` of a successful response, or a
 * whole response with a `code`. A promise delays the response.
 */
let answers: Record<string, unknown>
let requests: { path: string; [value: string]: unknown }[]

const refusal = (message: string, code = '900100') => ({ code, message })
/** The engine, which forwards the requests, responds with this status if it can't reach the remote server. */
const badGateway = Symbol('502')

async function service(config: InternalAxiosRequestConfig) {
  const path = config.url?.replace('/rpa-auth/', '') ?? ''
  requests.push({ path, ...config.params, ...JSON.parse(config.data ?? '{}') })
  const answer = await answers[path]
  if (answer instanceof Error) throw new AxiosError(answer.message, 'ERR_NETWORK', config)
  if (answer === badGateway) {
    const response = { data: '', status: 502, statusText: 'Bad Gateway', headers: {}, config }
    throw new AxiosError('Failed', undefined, config, undefined, response)
  }
  const isEnvelope = typeof answer === 'object' && answer !== null && 'code' in answer
  const data = isEnvelope ? answer : { code: '000000', data: answer }
  return { data, status: 200, statusText: 'OK', headers: {}, config }
}

const sentPaths = () => requests.map(({ path }) => path)

beforeEach(() => {
  localStorage.removeItem('user')
  localStorage.removeItem('tenantId')
  axios.defaults.adapter = service
  requests = []
  answers = { 'pre-authenticate': 'token', register: 'token', 'tenant/list': [home], 'user/exist': true }
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

function showForm(props: InstanceType<typeof LoginForm>['$props'] = {}) {
  const screen = render(LoginForm, { props, global: { plugins: [createPinia()] } })
  return { finished: () => screen.emitted('finish')?.length ?? 0, ...screen }
}

const field = (placeholder: string) => page.getByPlaceholder(placeholder)
const button = (name: string) => page.getByRole('button', { name, exact: true })

async function fillPasswordForm(secret = password) {
  await field('Enter account').fill(phone)
  await field('Enter password').fill(secret)
  await page.getByRole('checkbox', { name: 'Check means' }).click()
}

test('signs in by keyboard alone and enters the only workspace', async () => {
  const form = showForm({ baseUrl: 'http://127.0.0.1:13159/api', autoLogin: false })
  await field('Enter account').click()
  await userEvent.keyboard(`${phone}{Tab}${password} {Enter}`)
  await expect.element(page.getByText('Please read and agree')).toBeVisible()
  expect(requests).toEqual([])

  await userEvent.keyboard(' {Enter}')
  await vi.waitFor(() => expect(form.finished()).toBe(1))
  const proof = { phone, password, loginType: 'PASSWORD', scene: 'login', platform: 'client' }
  expect(requests).toEqual([
    { path: 'user/history', phone },
    { path: 'pre-authenticate', ...proof },
    { path: 'tenant/list', tempToken: 'token' },
    { path: 'login', tenantId: home.id, tempToken: 'token' },
  ])
  expect(localStorage.getItem('tenantId')).toBe(home.id)
})

test('a refused sign-in says why, keeps what was typed, and can be tried again', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  answers['pre-authenticate'] = refusal('Wrong password')
  await button('Login').click()
  await expect.element(page.getByText('Wrong password')).toBeVisible()

  answers['pre-authenticate'] = new Error('Network Error')
  await button('Login').click()
  await expect.element(page.getByText('The service does not answer')).toBeVisible()
  expect(log).toHaveBeenCalledTimes(2)
  expect(JSON.stringify(log.mock.calls)).not.toContain(password)

  answers['pre-authenticate'] = 'token'
  await button('Login').click()
  await vi.waitFor(() => expect(form.finished()).toBe(1))
})

test('a second click sends nothing more', async () => {
  const answer = createDeferred<string>()
  answers['pre-authenticate'] = answer.promise
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').dblClick()
  await userEvent.keyboard('{Enter}')
  answer.resolve('token')
  await vi.waitFor(() => expect(form.finished()).toBe(1))
  expect(sentPaths()).toEqual(['user/history', 'pre-authenticate', 'tenant/list', 'login'])
})

test('an answer that comes after the user has left the screen changes nothing', async () => {
  const answer = createDeferred<string>()
  answers['pre-authenticate'] = answer.promise
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').click()
  await button('Register Now').click()
  answer.resolve('token')
  await field('Enter your name').fill('Ann')
  await expect.element(field('Enter your name')).toHaveValue('Ann')
  expect(sentPaths()).not.toContain('tenant/list')
  expect(form.finished()).toBe(0)
})

test('a session that still exists is taken up when its workspace does, without signing in', async () => {
  answers['login-status'] = true
  localStorage.setItem('tenantId', home.id)
  const form = showForm()
  await vi.waitFor(() => expect(form.finished()).toBe(1))
  expect(sentPaths()).toEqual(['login-status', 'tenant/list'])
})

/**
 * Advances the fake clock second by second. One large step isn't enough: the client only schedules the next
 * check whether the user is signed in after the response to the previous check.
 */
async function passHalfAMinute(): Promise<void> {
  for (let second = 0; second < 30; second++) await vi.advanceTimersByTimeAsync(1000)
}

test('a session is looked for until the console tells of it, or somebody is there to sign in', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  localStorage.setItem('tenantId', home.id)
  answers['login-status'] = new Error('Network Error')
  const form = showForm()
  await passHalfAMinute()
  answers['login-status'] = { code: undefined, text: 'Bad gateway' }
  await passHalfAMinute()
  answers['login-status'] = true
  await passHalfAMinute()
  expect(form.finished()).toBe(1)
  await form.unmount()

  const deny = () => (answers['login-status'] = refusal('Signed out', '900005'))
  const touch = () =>
    field('Enter account')
      .element()
      .dispatchEvent(new Event('pointerdown', { bubbles: true }))
  for (const happen of [deny, touch]) {
    answers['login-status'] = new Error('Network Error')
    const { unmount } = showForm()
    await passHalfAMinute()
    happen()
    requests = []
    await passHalfAMinute()
    expect(requests.length).toBeLessThan(2)
    await unmount()
  }
})

test.each<{ console: string; answer?: object }>([
  { console: 'switches' },
  { console: 'refuses the workspace in use', answer: refusal('Already there') },
])(
  'a session that may be in another workspace is brought into the stored one: $console',
  async ({ answer }) => {
    Object.assign(answers, { 'login-status': true, 'tenant/list': [home, office], 'tenant/switch': answer })
    localStorage.setItem('tenantId', office.id)
    const form = showForm()
    await vi.waitFor(() => expect(form.finished()).toBe(1))
    expect(requests.at(-1)).toEqual({ path: 'tenant/switch', tenantId: office.id })
  },
)

test.each([
  ['The service does not answer', new Error('Network Error')],
  ['502 Bad Gateway', badGateway],
])('whoever is left at the sign-in by a switch that fails hears of it: %s', async (text, failure) => {
  vi.spyOn(console, 'error').mockReturnValue()
  Object.assign(answers, { 'login-status': true, 'tenant/list': [home, office], 'tenant/switch': failure })
  localStorage.setItem('tenantId', office.id)
  showForm()
  await expect.element(page.getByText(text)).toBeVisible()
})

test('a slow entry that the user went back from is not overtaken by the next', async () => {
  const slow = createDeferred()
  Object.assign(answers, { login: slow.promise, 'tenant/list': [home, office] })
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').click()
  await page.getByText(office.name).click()
  await button('Go back').click()
  answers.login = undefined
  await fillPasswordForm()
  await button('Login').click()
  await page.getByText(home.name).click()
  const entries = () => requests.filter(({ path }) => path === 'login').map(({ tenantId }) => tenantId)
  expect(entries()).toEqual([office.id])
  slow.resolve()
  await vi.waitFor(() => expect(form.finished()).toBe(1))
  expect([entries(), localStorage.getItem('tenantId')]).toEqual([[office.id, home.id], home.id])
})

test('a workspace is chosen by the keys, and not by the rest of a double click or of a held key', async () => {
  answers['tenant/list'] = [home, office]
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').click()
  const first = page.getByRole('button', { name: home.name })
  await expect.element(first).toHaveFocus()
  first.element().dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }))
  const held = new KeyboardEvent('keydown', { key: 'Enter', repeat: true, bubbles: true, cancelable: true })
  expect(first.element().dispatchEvent(held)).toBe(false)
  await userEvent.keyboard('{ArrowDown}{Enter}')
  await vi.waitFor(() => expect(form.finished()).toBe(1))
  expect(localStorage.getItem('tenantId')).toBe(office.id)
})

test('a phone number that is pasted with blanks around it keeps all its digits', async () => {
  showForm({ autoLogin: false })
  render({ render: () => h('input', { title: 'Elsewhere', value: ` ${phone} ` }) })
  await page.getByTitle('Elsewhere').click()
  await userEvent.keyboard('{Control>}ac{/Control}')
  await field('Enter account').click()
  await userEvent.keyboard('{Control>}v{/Control}{Tab}')
  await expect.element(field('Enter account')).toHaveValue(phone)
})

test('a session that is found late does not take the screen from the user', async () => {
  const status = createDeferred<boolean>()
  answers['login-status'] = status.promise
  localStorage.setItem('tenantId', home.id)
  const form = showForm()
  await button('Recover Password').click()
  status.resolve(true)
  await field('phone number').fill(phone)
  expect(sentPaths()).toEqual(['login-status'])
  expect(form.finished()).toBe(0)
})

test('a remembered login fills the next form, and lies encrypted until then', async () => {
  const first = showForm({ autoLogin: false })
  await fillPasswordForm()
  await page.getByRole('checkbox', { name: 'Remember' }).click()
  await button('Login').click()
  await vi.waitFor(() => expect(first.finished()).toBe(1))
  await first.unmount()
  expect(localStorage.getItem('user')).toContain(phone)
  expect(localStorage.getItem('user')).not.toContain(password)

  const second = showForm({ autoLogin: false })
  await expect.element(field('Enter password')).toHaveValue(password)
  await button('Login').click()
  await vi.waitFor(() => expect(second.finished()).toBe(1))
  await second.unmount()

  showForm({ autoLogin: false, authType: 'casdoor' })
  await expect.element(field('Enter password')).toHaveValue('')
})

test('registers, sets a password, and lets the user choose among several workspaces', async () => {
  answers['tenant/list'] = [home, office]
  const form = showForm({ autoLogin: false })
  await button('Register Now').click()
  await expect.element(field('name')).toHaveFocus()
  await field('name').fill('Ann')
  await field('phone number').fill(phone)
  await button('Send Code').click()
  await expect.element(page.getByRole('button', { name: 'Code sent' })).toBeDisabled()
  await field('code').fill('123456')
  await page.getByRole('checkbox').click()
  await button('Register Now').click()

  await field('Enter password').fill('abcdefgh')
  await field('Confirm password').fill('abcdefgh')
  await button('Complete').click()
  await expect.element(page.getByText('must contain at least two types')).toBeVisible()
  await field('Enter password').fill(password)
  await field('Confirm password').fill(password)
  await button('Complete').click()

  await page.getByText(office.name).click()
  await vi.waitFor(() => expect(form.finished()).toBe(1))
  expect(requests).toEqual([
    { path: 'verification-code/send', phone, scene: 'register' },
    {
      path: 'register',
      loginName: 'Ann',
      phone,
      captcha: '123456',
      password: '',
      confirmPassword: '',
      agreement: true,
    },
    { path: 'password/set', password, confirmPassword: password, tempToken: 'token' },
    { path: 'tenant/list', tempToken: 'token' },
    { path: 'login', tenantId: office.id, tempToken: 'token' },
  ])
})

test('a forgotten password is reset by a code, which only registered phones get', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  answers['user/exist'] = false
  showForm({ autoLogin: false })
  await button('Recover Password').click()
  await field('phone number').fill(phone)
  await button('Send Code').click()
  await expect.element(page.getByText('not registered')).toBeVisible()
  expect(sentPaths()).toEqual(['user/exist'])

  await field('code').fill('123456')
  await button('Next').click()
  await expect.element(page.getByText('Set Password')).toBeVisible()
  await button('Go back').click()
  await expect.element(field('phone number')).toHaveValue(phone)
  await expect.element(field('code')).toHaveValue('')
})

test('an account that must set a new password since an upgrade is led there', async () => {
  answers['user/history'] = true
  showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').click()
  await expect.element(page.getByText('System upgraded, please reset password')).toBeVisible()
  await expect.element(field('phone number')).toHaveValue(phone)
  expect(sentPaths()).toEqual(['user/history'])
})

test('an account without a workspace is told so, and stays', async () => {
  answers['tenant/list'] = []
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').click()
  await expect.element(page.getByText('has no available space')).toBeVisible()
  await expect.element(button('Login')).toBeEnabled()
  expect(form.finished()).toBe(0)
})

test('both tabs share the agreement, and a tab is left without its messages', async () => {
  showForm({ autoLogin: false })
  await button('Login').click()
  await expect.element(page.getByText('Please enter phone number')).toBeVisible()
  await page.getByRole('checkbox', { name: 'Check means' }).click()
  await page.getByRole('tab', { name: 'Code Login' }).click()
  await expect.element(page.getByRole('checkbox', { name: 'Check means' })).toBeChecked()
  await page.getByRole('tab', { name: 'Password Login' }).click()
  await expect.element(page.getByText('Please enter phone number')).not.toBeInTheDocument()
})

test('the agreement opens at its full address beside the console', async () => {
  const open = vi.spyOn(utilsManager, 'openInBrowser').mockReturnValue()
  const { remote_addr } = await utilsManager.getAppConfig()
  showForm({ autoLogin: false })
  await button('Service Agreement').click()
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith(`${remote_addr}docs/service.html`))
  await expect.element(page.getByRole('checkbox', { name: 'Check means' })).not.toBeChecked()
})
