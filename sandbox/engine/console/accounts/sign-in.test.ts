/*
 * Tests sign-in, sign-out, registration and password changes from the outside, by sending requests
 * to one engine that serves the whole file. A password, a verification code or a registration
 * first yields a temporary token, and the login request then turns this token and a workspace id
 * into a session. After each test, the real clock returns and the session ends, but accounts and
 * passwords that a test has changed aren't put back. That's why the tests that change an account
 * use phone numbers of their own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clientOf } from '../../client-of'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine({ isSignedIn: false })
const phone = '13800000000'
const password = 'Quorvix2026'
/**
 * The mock keeps the engine's log lines out of the test output and records them, which is how a
 * test gets hold of a verification code.
 */
const output = vi.spyOn(console, 'log').mockImplementation(() => {})

interface Tenant {
  id: string
  name: string
  tenantType: string
}

const auth = (path: string) => `/api/rpa-auth/${path}`
/**
 * The account has to contain the password and either a phone number or a login name. The engine
 * reads the login name only if the phone number is missing or empty.
 */
const authenticateWithPassword = (account: object) =>
  engine.post<string>(auth('pre-authenticate'), { loginType: 'PASSWORD', scene: 'login', ...account })
const authenticateWithCode = (phone: string, scene: string, captcha: string) =>
  engine.post<string>(auth('pre-authenticate'), { loginType: 'CODE', scene, phone, captcha })
const getWorkspaces = (tempToken: string) => engine.get<Tenant[]>(auth('tenant/list'), { tempToken })
const enterWorkspace = (tempToken: string, tenantId: string) =>
  engine.postQuery(auth('login'), { tempToken, tenantId })

/** Requests a verification code and reads it from the engine's output, as a developer does. */
async function requestVerificationCode(phone: string, scene: string): Promise<string> {
  // If the engine refuses to send a code, this line rejects, so the code of an earlier request is
  // never read by mistake.
  await engine.postQuery(auth('verification-code/send'), { phone, scene })
  // The code is at the end of the last log line: "Verification code for 13800000000 (login):
  // 042917" gives "042917". Without the `$`, the pattern would match the first six digits of the
  // phone number. If nothing matches, the result is an empty string.
  const [, code = ''] = /(\d{6})$/.exec(output.mock.lastCall?.[0]) ?? []
  return code
}

// Only the date is simulated, so that a test can move the clock past an expiry time. Real timers
// keep running, because the requests between the test and the engine may depend on them.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))

// Some tests have already signed out or have never signed in, so signing out has to work without a
// session too.
afterEach(async () => {
  vi.useRealTimers()
  await engine.post(auth('logout'), {})
})

// The second case has an empty phone number, which has to count as missing, so that the engine
// finds the account by its login name.
test.each([{ phone }, { phone: '', loginName: 'demo' }])(
  'a user can sign in with the account data %j and a password, and can sign out again',
  async (account) => {
    expect(await engine.get(auth('login-status'))).toBe(false)
    await expect(engine.get(auth('user/info'))).rejects.toThrow('401: 登录已失效')
    await expect(engine.get(auth('tenant/list'))).rejects.toThrow('401')

    const token = await authenticateWithPassword({ ...account, password })
    const tenants = await getWorkspaces(token)
    // Only the part of the type before the first underscore counts, and the set drops duplicates:
    // the user's four workspaces are of three kinds.
    expect(new Set(tenants.map(({ tenantType }) => tenantType.replace(/_.*/, '')))).toEqual(
      new Set(['personal', 'professional', 'enterprise']),
    )
    // The temporary token proves who the user is, but there is no session until the user has
    // entered a workspace.
    expect(await engine.get(auth('login-status'))).toBe(false)
    await enterWorkspace(token, tenants[0]!.id)

    expect(await engine.get(auth('login-status'))).toBe(true)
    expect(await engine.get(auth('user/info'))).toEqual({ name: '演示用户', loginName: 'demo', phone })
    // Without a token, the engine identifies the user by the session and has to return the same
    // list as before.
    expect(await engine.get(auth('tenant/list'))).toEqual(tenants)
    await engine.post(auth('logout'), {})
    expect(await engine.get(auth('login-status'))).toBe(false)
  },
)

test('after a switch to another workspace, the user has the permissions of this workspace', async () => {
  const token = await authenticateWithPassword({ phone, password })
  const tenants = await getWorkspaces(token)
  await enterWorkspace(token, tenants[0]!.id)
  const modules = []
  for (const { id } of tenants) {
    await engine.postQuery(auth('tenant/switch'), { tenantId: id })
    const entitlement = await engine.get<Record<string, boolean>>(auth('user/entitlement'))
    // The entitlement has an entry for each module, true or false, so count only the modules that
    // are true.
    modules.push(Object.keys(entitlement).filter((module) => entitlement[module]).length)
  }
  // The numbers are in the order of the workspace list. The last workspace has no modules at all,
  // which must not prevent a switch to it.
  expect(modules).toEqual([3, 2, 4, 0])
  await expect(engine.postQuery(auth('tenant/switch'), { tenantId: '1' })).rejects.toThrow('该空间不存在')
})

test('the user stays signed in after a restart of the engine', async () => {
  const token = await authenticateWithPassword({ phone, password })
  const [tenant] = await getWorkspaces(token)
  await enterWorkspace(token, tenant!.id)
  // Nobody signs in to the restarted engine, so its session can only come from what the first
  // engine has stored.
  const restarted = clientOf(await engine.startAgain())
  expect(await restarted.get(auth('user/info'))).toMatchObject({ phone })
  // The entitlement depends on the workspace in the session, so this shows that the selected
  // workspace has been kept as well as the user.
  expect(await restarted.get(auth('user/entitlement'))).toMatchObject({ moduleDesigner: true })
})

test('signing in sets the cookie jwt, and signing out deletes this cookie', async () => {
  const tempToken = await authenticateWithPassword({ phone, password })
  const [tenant] = await getWorkspaces(tempToken)
  const query = { tempToken, tenantId: tenant!.id }
  // This test calls `fetch` itself, because it needs the headers of the response.
  const signInResponse = await fetch(engine.url(auth('login'), query), { method: 'POST' })
  expect(signInResponse.headers.get('set-cookie')).toMatch(/^jwt=[\w-]+; Path=\/$/)
  const signOutResponse = await fetch(engine.url(auth('logout')), { method: 'POST' })
  expect(signOutResponse.headers.get('set-cookie')).toMatch(/^jwt=;/)
})

test('a verification code is valid only once, only for one purpose and only for a few minutes', async () => {
  const code = await requestVerificationCode(phone, 'login')
  // The code is stored for the purpose "login", so it isn't found for "set_password". A failed
  // check doesn't delete the code, which is why it still works in the next line.
  await expect(authenticateWithCode(phone, 'set_password', code)).rejects.toThrow('验证码错误或已过期')
  expect(await getWorkspaces(await authenticateWithCode(phone, 'login', code))).not.toEqual([])
  await expect(authenticateWithCode(phone, 'login', code)).rejects.toThrow('验证码错误或已过期')

  const expiredCode = await requestVerificationCode(phone, 'login')
  // Move the clock forward by 6 minutes. This code hasn't been used yet, so its age is the only
  // reason to reject it.
  vi.setSystemTime(Date.now() + 6 * 60_000)
  await expect(authenticateWithCode(phone, 'login', expiredCode)).rejects.toThrow('验证码错误或已过期')
})

test('a user who has registered with a verification code can set a password and sign in', async () => {
  const newcomer = { phone: '13900000000', loginName: 'newcomer' }
  const form = { ...newcomer, password: '', confirmPassword: '', agreement: true }
  // No code has been requested for this phone number yet, so whatever the user enters is wrong.
  await expect(engine.post(auth('register'), { ...form, captcha: '000000' })).rejects.toThrow('验证码')
  const captcha = await requestVerificationCode(newcomer.phone, 'register')
  const tempToken = await engine.post<string>(auth('register'), { ...form, captcha })
  // The account exists now but has no password, so signing in with any password fails. The
  // expected text is a part of the message "账号或密码错误".
  await expect(authenticateWithPassword({ phone: newcomer.phone, password: 'any' })).rejects.toThrow(
    '密码错误',
  )

  const passwords = { password: 'Newcomer2026', confirmPassword: 'Newcomer2026' }
  // The token from the registration also permits setting the password, so the user needs no second
  // code.
  await engine.post(auth('password/set'), { ...passwords, tempToken })
  const token = await authenticateWithPassword({ phone: newcomer.phone, password: passwords.password })
  expect(await getWorkspaces(token)).toMatchObject([{ tenantType: 'personal' }])
  await expect(requestVerificationCode(newcomer.phone, 'register')).rejects.toThrow('该手机号已注册')
  // The phone number is new, so that only the login name is already in use. The engine has to
  // report this even though the verification code is empty.
  const formWithExistingName = { ...form, ...passwords, phone: '13900000001', captcha: '' }
  await expect(engine.post(auth('register'), formWithExistingName)).rejects.toThrow('该账号名已被使用')
})

test('a user with an expired password can sign in after setting a new password', async () => {
  const phone = '13800000001'
  // Despite its path, this request tells whether the password of the account has expired.
  const isPasswordExpired = () => engine.get(auth('user/history'), { phone })
  expect(await isPasswordExpired()).toBe(true)
  // The password is correct here: the engine reports that a password has expired only after it has
  // compared the password itself.
  await expect(authenticateWithPassword({ phone, password })).rejects.toThrow('密码已过期')

  // Signing in with a code skips the password check, so a user with an expired password can still
  // get a token.
  const tempToken = await authenticateWithCode(
    phone,
    'set_password',
    await requestVerificationCode(phone, 'set_password'),
  )
  const first = { password: 'First2026', confirmPassword: 'First2026' }
  // The last property replaces the matching `confirmPassword` from `first`. The failed attempt
  // must not use up the token, because the next request sends it again.
  await expect(
    engine.post(auth('password/set'), { ...first, tempToken, confirmPassword: 'x' }),
  ).rejects.toThrow('两次输入的密码不一致')
  await engine.post(auth('password/set'), { ...first, tempToken })
  expect(await isPasswordExpired()).toBe(false)

  const change = { phone, loginName: '', newPassword: 'Second2026', confirmPassword: 'Second2026' }
  // `password` was valid until the user set "First2026", so it's now a wrong old password.
  await expect(engine.post(auth('password/change'), { ...change, oldPassword: password })).rejects.toThrow(
    '原密码错误',
  )
  await engine.post(auth('password/change'), { ...change, oldPassword: first.password })
  expect(await authenticateWithPassword({ phone, password: 'Second2026' })).toBeTruthy()
})

test('if a sign-in fails, the error message contains the reason', async () => {
  const unknown = '13700000000'
  await expect(authenticateWithPassword({ phone, password: 'wrong' })).rejects.toThrow('账号或密码错误')
  await expect(authenticateWithPassword({ phone: unknown, password })).rejects.toThrow('该手机号未注册')
  await expect(authenticateWithPassword({ loginName: 'nobody', password })).rejects.toThrow('账号不存在')
  await expect(requestVerificationCode(unknown, 'login')).rejects.toThrow('该手机号未注册')
  expect(await engine.get(auth('user/exist'), { phone: unknown })).toBe(false)

  // This user has a correct password but no workspace, so the user gets a token but can't get a
  // session.
  const token = await authenticateWithPassword({ phone: '13800000002', password })
  expect(await getWorkspaces(token)).toEqual([])
  await expect(enterWorkspace(token, '1')).rejects.toThrow('该空间不存在')
  // The token worked a moment ago. After 31 minutes, it has to be expired.
  vi.setSystemTime(Date.now() + 31 * 60_000)
  await expect(getWorkspaces(token)).rejects.toThrow('登录已超时')
})

test('two users with the same name can register with different phone numbers', async () => {
  for (const phone of ['13600000001', '13600000002']) {
    const captcha = await requestVerificationCode(phone, 'register')
    // This form has no password fields, unlike the form above that is rejected because of its
    // login name.
    const token = await engine.post<string>(auth('register'), { phone, loginName: '张伟', captcha })
    // The second user signs in while the first one is still signed in, so the new session has to
    // replace the old one.
    await enterWorkspace(token, (await getWorkspaces(token))[0]!.id)
    expect(await engine.get(auth('user/info'))).toMatchObject({ phone, loginName: '张伟' })
  }
})
