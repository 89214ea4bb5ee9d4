/*
 * Renders the real sign-in form in a browser and replaces axios's adapter, so each request passes
 * through the client's own code and ends in a fake server. A test sets up the server through
 * `answers`, operates the form like a user, and then reads `requests` and the number of `finish`
 * events. Both variables are shared by the whole module and reset before each test. An answer must
 * be in place before the click that triggers its request.
 */
import axios, { AxiosError, type InternalAxiosRequestConfig } from 'axios'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { utilsManager } from '@/foundation/platform/platform'
import { withClipboard } from '@/foundation/platform/with-clipboard'
import { createDeferred } from '@/foundation/helpers/promises'
import LoginForm from './LoginForm.vue'

const phone = '13800000000'
/**
 * Mixes letters and digits, because the form for a new password rejects a text such as `abcdefgh`.
 */
const password = 'Quorvix2026'
const home = { id: '7', name: 'Home', tenantType: 'personal' }
const office = { id: '8', name: 'Office', tenantType: 'enterprise_pro' }

/**
 * The responses of the fake server, by path. Each value is either the `data` of a successful response, or a
 * whole response with a `code`. A promise delays the response.
 */
let answers: Record<string, unknown>
/**
 * The requests in the order of sending, each as one flat object: the path together with the query
 * parameters and the fields of the body.
 */
let requests: { path: string; [value: string]: unknown }[]

/**
 * The default code must not be one of `RELOGIN_CODES`. The test with `Already there` needs a
 * rejection that doesn't mean that the user is signed out.
 */
const createErrorResponse = (message: string, code = '900100') => ({ code, message })
/** The engine, which forwards the requests, responds with this status if it can't reach the remote server. */
const badGateway = Symbol('502')

async function respondToRequest(config: InternalAxiosRequestConfig) {
  const path = config.url?.replace('/rpa-auth/', '') ?? ''
  // Recorded before the answer is awaited, so a test can also see requests that are still pending.
  // Axios has already turned the body into a JSON string here; a request without a body counts as
  // `{}`.
  requests.push({ path, ...config.params, ...JSON.parse(config.data ?? '{}') })
  // The answer is looked up when the request arrives. Changing `answers` later affects the next
  // request, not one that is already waiting for a promise.
  const answer = await answers[path]
  // An `Error` stands for a lost connection: the resulting failure has no response, unlike the 502
  // below.
  if (answer instanceof Error) throw new AxiosError(answer.message, 'ERR_NETWORK', config)
  if (answer === badGateway) {
    const response = { data: '', status: 502, statusText: 'Bad Gateway', headers: {}, config }
    throw new AxiosError('Failed', undefined, config, undefined, response)
  }
  // The key `code` decides, not its value. `true` becomes `{ code: '000000', data: true }`, while
  // `{ code: undefined }` is passed on unchanged. A path without an entry gives a successful
  // response with no data.
  const isEnvelope = typeof answer === 'object' && answer !== null && 'code' in answer
  const data = isEnvelope ? answer : { code: '000000', data: answer }
  return { data, status: 200, statusText: 'OK', headers: {}, config }
}

const sentPaths = () => requests.map(({ path }) => path)

// The browser's storage outlives a single test. A remaining `tenantId` or remembered user would
// change how the next form starts.
beforeEach(() => {
  localStorage.removeItem('user')
  localStorage.removeItem('tenantId')
  axios.defaults.adapter = respondToRequest
  requests = []
  // With these defaults a sign-in succeeds and enters `home` directly, because it is the sole
  // workspace. `user/history` and `login-status` are missing, which counts as no: no password
  // reset is due and no session is valid.
  answers = { 'pre-authenticate': 'token', register: 'token', 'tenant/list': [home], 'user/exist': true }
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * Each form gets its own Pinia store. Unless a test passes `autoLogin: false`, the form starts by
 * checking the last session, which adds requests.
 */
function showForm(props: InstanceType<typeof LoginForm>['$props'] = {}) {
  const screen = render(LoginForm, { props, global: { plugins: [createPinia()] } })
  return { countFinishEvents: () => screen.emitted('finish')?.length ?? 0, ...screen }
}

const field = (placeholder: string) => page.getByPlaceholder(placeholder)
/**
 * Without `exact`, a name would also match buttons whose longer label merely contains it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })

/**
 * The click toggles the agreement, so call this on a form where it isn't accepted yet.
 */
async function fillPasswordForm(secret = password) {
  await field('Enter account').fill(phone)
  await field('Enter password').fill(secret)
  await page.getByRole('checkbox', { name: 'Check means' }).click()
}

test('the user can fill in and submit the sign-in form with only the keyboard', async () => {
  const form = showForm({ baseUrl: 'http://127.0.0.1:13159/api', autoLogin: false })
  await field('Enter account').click()
  // The space typed after the password must not reach the server: `proof` below contains the
  // password without it.
  await userEvent.keyboard(`${phone}{Tab}${password} {Enter}`)
  await expect.element(page.getByText('Please read and agree')).toBeVisible()
  expect(requests).toEqual([])

  // Nothing is clicked in between, so the keys act on whatever has the focus after the rejected
  // attempt. They have to accept the agreement and submit again.
  await userEvent.keyboard(' {Enter}')
  await vi.waitFor(() => expect(form.countFinishEvents()).toBe(1))
  // No `platform` is passed to the form: `client` follows from the local address in `baseUrl`.
  const proof = { phone, password, loginType: 'PASSWORD', scene: 'login', platform: 'client' }
  expect(requests).toEqual([
    { path: 'user/history', phone },
    { path: 'pre-authenticate', ...proof },
    { path: 'tenant/list', tempToken: 'token' },
    { path: 'login', tenantId: home.id, tempToken: 'token' },
  ])
  expect(localStorage.getItem('tenantId')).toBe(home.id)
})

test('if the sign-in fails, the form shows the reason and keeps the typed text', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  answers['pre-authenticate'] = createErrorResponse('Wrong password')
  await button('Login').click()
  await expect.element(page.getByText('Wrong password')).toBeVisible()

  answers['pre-authenticate'] = new Error('Network Error')
  await button('Login').click()
  await expect.element(page.getByText('The service does not answer')).toBeVisible()
  expect(log).toHaveBeenCalledTimes(2)
  // An `AxiosError` carries the request's configuration, including the body with the password, so
  // it must not be logged as it is.
  expect(JSON.stringify(log.mock.calls)).not.toContain(password)

  // The fields aren't filled again. This attempt can succeed only if the form has kept the text
  // through both failures.
  answers['pre-authenticate'] = 'token'
  await button('Login').click()
  await vi.waitFor(() => expect(form.countFinishEvents()).toBe(1))
})

test('if the user double-clicks Login, the sign-in form sends each request only once', async () => {
  // The unresolved answer keeps the first sign-in running while the second click and the Enter key
  // arrive. `runOperation` has to drop both.
  const answer = createDeferred<string>()
  answers['pre-authenticate'] = answer.promise
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').dblClick()
  await userEvent.keyboard('{Enter}')
  answer.resolve('token')
  await vi.waitFor(() => expect(form.countFinishEvents()).toBe(1))
  expect(sentPaths()).toEqual(['user/history', 'pre-authenticate', 'tenant/list', 'login'])
})

test('if the user opens the registration form during a sign-in, the sign-in response is ignored', async () => {
  const answer = createDeferred<string>()
  answers['pre-authenticate'] = answer.promise
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').click()
  await button('Register Now').click()
  answer.resolve('token')
  // Typing gives the late response time to do harm before the negative checks below. Checking at
  // once could pass too early.
  await field('Enter your name').fill('Ann')
  await expect.element(field('Enter your name')).toHaveValue('Ann')
  expect(sentPaths()).not.toContain('tenant/list')
  expect(form.countFinishEvents()).toBe(0)
})

test('if the last session is still valid, the client opens the workspace without a new sign-in', async () => {
  answers['login-status'] = true
  localStorage.setItem('tenantId', home.id)
  const form = showForm()
  await vi.waitFor(() => expect(form.countFinishEvents()).toBe(1))
  // There is no `tenant/switch`, because with a single workspace the session can't be in another
  // one.
  expect(sentPaths()).toEqual(['login-status', 'tenant/list'])
})

/**
 * Advances the fake clock second by second. One large step isn't enough: the client only schedules the next
 * check whether the user is signed in after the response to the previous check.
 */
async function passHalfAMinute(): Promise<void> {
  // The check is repeated 5 seconds after each failure, so 30 steps leave room for several checks.
  for (let second = 0; second < 30; second++) await vi.advanceTimersByTimeAsync(1000)
}

test("if the server can't be reached, the client repeats the check for a valid session", async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  // Just the two functions that schedule the next check are faked; everything else, such as
  // `Date`, keeps running normally.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  localStorage.setItem('tenantId', home.id)
  answers['login-status'] = new Error('Network Error')
  const form = showForm()
  await passHalfAMinute()
  // Arrives with status 200 but without a usable code. The client must treat it like a lost
  // connection and keep checking.
  answers['login-status'] = { code: undefined, text: 'Bad gateway' }
  await passHalfAMinute()
  answers['login-status'] = true
  await passHalfAMinute()
  expect(form.countFinishEvents()).toBe(1)
  await form.unmount()

  // This code tells the client that the user is signed out, so asking again is pointless. Any
  // other failure leaves the question open.
  const rejectSession = () => (answers['login-status'] = createErrorResponse('Signed out', '900005'))
  const clickAccountField = () =>
    field('Enter account')
      .element()
      .dispatchEvent(new Event('pointerdown', { bubbles: true }))
  // Each round first brings the form into the repeating state again, then stops it in one of the
  // two ways.
  for (const stopSessionCheck of [rejectSession, clickAccountField]) {
    answers['login-status'] = new Error('Network Error')
    const { unmount } = showForm()
    await passHalfAMinute()
    stopSessionCheck()
    requests = []
    await passHalfAMinute()
    // After `rejectSession`, one more check is sent, which receives the rejection. After the click
    // there is none. A check that goes on would send several in this time.
    expect(requests.length).toBeLessThan(2)
    await unmount()
  }
})

test.each<{ response: string; answer?: object }>([
  { response: 'accepted' },
  { response: 'unnecessary', answer: createErrorResponse('Already there') },
])(
  'the client opens the stored workspace if the switch is accepted or unnecessary: $response',
  async ({ answer }) => {
    // Two workspaces are needed, because with one the client finishes without a switch. The stored
    // one is second in the list, so simply taking the first would fail.
    Object.assign(answers, { 'login-status': true, 'tenant/list': [home, office], 'tenant/switch': answer })
    localStorage.setItem('tenantId', office.id)
    const form = showForm()
    await vi.waitFor(() => expect(form.countFinishEvents()).toBe(1))
    expect(requests.at(-1)).toEqual({ path: 'tenant/switch', tenantId: office.id })
  },
)

// Neither failure says that the server has rejected the switch, so unlike `Already there` they
// must not count as success.
test.each([
  ['The service does not answer', new Error('Network Error')],
  ['502 Bad Gateway', badGateway],
])(
  "if the client can't switch to the stored workspace, the sign-in form shows the error %s",
  async (text, failure) => {
    vi.spyOn(console, 'error').mockReturnValue()
    Object.assign(answers, { 'login-status': true, 'tenant/list': [home, office], 'tenant/switch': failure })
    localStorage.setItem('tenantId', office.id)
    showForm()
    await expect.element(page.getByText(text)).toBeVisible()
  },
)

test('if the user selects two workspaces in a row, the client opens the last selected workspace', async () => {
  const slowResponse = createDeferred()
  Object.assign(answers, { login: slowResponse.promise, 'tenant/list': [home, office] })
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').click()
  await page.getByText(office.name).click()
  await button('Go back').click()
  // Applies to the second sign-in. The request for `office` still waits for `slowResponse`.
  answers.login = undefined
  await fillPasswordForm()
  await button('Login').click()
  await page.getByText(home.name).click()
  const getOpenedWorkspaces = () =>
    requests.filter(({ path }) => path === 'login').map(({ tenantId }) => tenantId)
  // The entry into `home` is held back until the server has answered the one for `office`. If both
  // ran at once, `office` could be processed last.
  expect(getOpenedWorkspaces()).toEqual([office.id])
  slowResponse.resolve()
  await vi.waitFor(() => expect(form.countFinishEvents()).toBe(1))
  // The late response for `office` releases the next request, but no longer stores its id or emits
  // `finish`.
  expect([getOpenedWorkspaces(), localStorage.getItem('tenantId')]).toEqual([[office.id, home.id], home.id])
})

test('if the workspace list opens during a double click on Login, the second click selects no workspace', async () => {
  answers['tenant/list'] = [home, office]
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').click()
  const first = page.getByRole('button', { name: home.name })
  await expect.element(first).toHaveFocus()
  // `detail: 2` marks the second click of a double click, which here lands on the workspace that
  // has just appeared under the pointer.
  first.element().dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }))
  const held = new KeyboardEvent('keydown', { key: 'Enter', repeat: true, bubbles: true, cancelable: true })
  // `dispatchEvent` returns false if a listener has called `preventDefault`. A held Enter key must
  // therefore not press the focused button.
  expect(first.element().dispatchEvent(held)).toBe(false)
  await userEvent.keyboard('{ArrowDown}{Enter}')
  await vi.waitFor(() => expect(form.countFinishEvents()).toBe(1))
  // The arrow key moves from `home` to `office`. The stored id `8` shows that neither of the
  // earlier events has selected `home`.
  expect(localStorage.getItem('tenantId')).toBe(office.id)
})

test('if the user pastes a phone number with spaces around the digits, the spaces are removed', async () => {
  showForm({ autoLogin: false })
  render({ render: () => h('input', { title: 'Elsewhere', value: ` ${phone} ` }) })
  await withClipboard(async () => {
    await page.getByTitle('Elsewhere').click()
    // `{Control>}` holds the key down until `{/Control}`, so `ac` selects everything and copies
    // it.
    await userEvent.keyboard('{Control>}ac{/Control}')
    await field('Enter account').click()
    await userEvent.keyboard('{Control>}v{/Control}{Tab}')
  })
  await expect.element(field('Enter account')).toHaveValue(phone)
})

test('if a valid session is found after the user has opened another form, this form stays open', async () => {
  const status = createDeferred<boolean>()
  answers['login-status'] = status.promise
  localStorage.setItem('tenantId', home.id)
  const form = showForm()
  await button('Recover Password').click()
  status.resolve(true)
  await field('phone number').fill(phone)
  // Opening the other form makes the response outdated, so not even the list of workspaces is
  // requested.
  expect(sentPaths()).toEqual(['login-status'])
  expect(form.countFinishEvents()).toBe(0)
})

test('if the user selects "Remember", the next sign-in form already contains the password', async () => {
  const first = showForm({ autoLogin: false })
  await fillPasswordForm()
  await page.getByRole('checkbox', { name: 'Remember' }).click()
  await button('Login').click()
  await vi.waitFor(() => expect(first.countFinishEvents()).toBe(1))
  await first.unmount()
  expect(localStorage.getItem('user')).toContain(phone)
  // The account may be stored in readable form, the password may not.
  expect(localStorage.getItem('user')).not.toContain(password)

  const second = showForm({ autoLogin: false })
  await expect.element(field('Enter password')).toHaveValue(password)
  // The agreement isn't clicked here: a form filled from a remembered sign-in can be submitted
  // directly.
  await button('Login').click()
  await vi.waitFor(() => expect(second.countFinishEvents()).toBe(1))
  await second.unmount()

  // A remembered sign-in belongs to the `authType` it was saved with, so this form must not offer
  // the password.
  showForm({ autoLogin: false, authType: 'casdoor' })
  await expect.element(field('Enter password')).toHaveValue('')
})

test('after the registration, the user sets a password and selects a workspace', async () => {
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
  // Both fields match, so the message can only come from the rule about character types. The
  // request list below shows that this attempt sends nothing.
  await field('Confirm password').fill('abcdefgh')
  await button('Complete').click()
  await expect.element(page.getByText('must contain at least two types')).toBeVisible()
  await field('Enter password').fill(password)
  await field('Confirm password').fill(password)
  await button('Complete').click()

  await page.getByText(office.name).click()
  await vi.waitFor(() => expect(form.countFinishEvents()).toBe(1))
  // The registration sends an empty password, which is why the form for setting one follows. From
  // then on, the token from `register` identifies the user.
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

test('if a phone number is not registered, the form for a forgotten password sends no code', async () => {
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
  // Going back restores the phone number from the cached form data, but the code has to be entered
  // again.
  await expect.element(field('code')).toHaveValue('')
})

test('if the user needs a new password after an upgrade, the form for resetting the password opens', async () => {
  answers['user/history'] = true
  showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').click()
  await expect.element(page.getByText('System upgraded, please reset password')).toBeVisible()
  await expect.element(field('phone number')).toHaveValue(phone)
  // The upgrade is noticed before `pre-authenticate`, so the old password isn't sent.
  expect(sentPaths()).toEqual(['user/history'])
})

test('if an account has no workspace, the sign-in form shows a message and stays open', async () => {
  answers['tenant/list'] = []
  const form = showForm({ autoLogin: false })
  await fillPasswordForm()
  await button('Login').click()
  await expect.element(page.getByText('has no available space')).toBeVisible()
  // The operation has ended without `finish`, so the form must accept another attempt.
  await expect.element(button('Login')).toBeEnabled()
  expect(form.countFinishEvents()).toBe(0)
})

test('if the user switches to another tab of the sign-in form, the agreement stays accepted', async () => {
  showForm({ autoLogin: false })
  // Submitting the empty form produces the validation message that must be gone after the change
  // of tabs.
  await button('Login').click()
  await expect.element(page.getByText('Please enter phone number')).toBeVisible()
  await page.getByRole('checkbox', { name: 'Check means' }).click()
  await page.getByRole('tab', { name: 'Code Login' }).click()
  await expect.element(page.getByRole('checkbox', { name: 'Check means' })).toBeChecked()
  await page.getByRole('tab', { name: 'Password Login' }).click()
  await expect.element(page.getByText('Please enter phone number')).not.toBeInTheDocument()
})

test('a click on "Service Agreement" opens the page docs/service.html of the configured server', async () => {
  const open = vi.spyOn(utilsManager, 'openInBrowser').mockReturnValue()
  const { remote_addr } = await utilsManager.getAppConfig()
  showForm({ autoLogin: false })
  await button('Service Agreement').click()
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith(`${remote_addr}docs/service.html`))
  // Opening the agreement to read it must not accept it.
  await expect.element(page.getByRole('checkbox', { name: 'Check means' })).not.toBeChecked()
})
