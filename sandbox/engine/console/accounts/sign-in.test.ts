import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clientOf } from '../../client-of'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine({ isSignedIn: false })
const phone = '13800000000'
const password = 'Quorvix2026'
const output = vi.spyOn(console, 'log').mockImplementation(() => {})

interface Tenant {
  id: string
  name: string
  tenantType: string
}

const auth = (path: string) => `/api/rpa-auth/${path}`
const proveByPassword = (account: object) =>
  engine.post<string>(auth('pre-authenticate'), { loginType: 'PASSWORD', scene: 'login', ...account })
const proveByCode = (phone: string, scene: string, captcha: string) =>
  engine.post<string>(auth('pre-authenticate'), { loginType: 'CODE', scene, phone, captcha })
const tenantsFor = (tempToken: string) => engine.get<Tenant[]>(auth('tenant/list'), { tempToken })
const enter = (tempToken: string, tenantId: string) =>
  engine.postQuery(auth('login'), { tempToken, tenantId })

/** Requests a verification code and reads it from the engine's output, as a developer does. */
async function askForCode(phone: string, scene: string): Promise<string> {
  await engine.postQuery(auth('verification-code/send'), { phone, scene })
  const [, code = ''] = /(\d{6})$/.exec(output.mock.lastCall?.[0]) ?? []
  return code
}

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))

afterEach(async () => {
  vi.useRealTimers()
  await engine.post(auth('logout'), {})
})

test.each([{ phone }, { phone: '', loginName: 'demo' }])(
  'a user proves who he is, enters a workspace and leaves again: %o',
  async (account) => {
    expect(await engine.get(auth('login-status'))).toBe(false)
    await expect(engine.get(auth('user/info'))).rejects.toThrow('401: 登录已失效')
    await expect(engine.get(auth('tenant/list'))).rejects.toThrow('401')

    const token = await proveByPassword({ ...account, password })
    const tenants = await tenantsFor(token)
    expect(new Set(tenants.map(({ tenantType }) => tenantType.replace(/_.*/, '')))).toEqual(
      new Set(['personal', 'professional', 'enterprise']),
    )
    expect(await engine.get(auth('login-status'))).toBe(false)
    await enter(token, tenants[0]!.id)

    expect(await engine.get(auth('login-status'))).toBe(true)
    expect(await engine.get(auth('user/info'))).toEqual({ name: '演示用户', loginName: 'demo', phone })
    expect(await engine.get(auth('tenant/list'))).toEqual(tenants)
    await engine.post(auth('logout'), {})
    expect(await engine.get(auth('login-status'))).toBe(false)
  },
)

test('each workspace has its own modules, one of them none', async () => {
  const token = await proveByPassword({ phone, password })
  const tenants = await tenantsFor(token)
  await enter(token, tenants[0]!.id)
  const modules = []
  for (const { id } of tenants) {
    await engine.postQuery(auth('tenant/switch'), { tenantId: id })
    const entitlement = await engine.get<Record<string, boolean>>(auth('user/entitlement'))
    modules.push(Object.keys(entitlement).filter((module) => entitlement[module]).length)
  }
  expect(modules).toEqual([3, 2, 4, 0])
  await expect(engine.postQuery(auth('tenant/switch'), { tenantId: '1' })).rejects.toThrow('该空间不存在')
})

test('the session outlives the engine', async () => {
  const token = await proveByPassword({ phone, password })
  const [tenant] = await tenantsFor(token)
  await enter(token, tenant!.id)
  const restarted = clientOf(await engine.startAgain())
  expect(await restarted.get(auth('user/info'))).toMatchObject({ phone })
  expect(await restarted.get(auth('user/entitlement'))).toMatchObject({ moduleDesigner: true })
})

test('sign-in gives the pages the cookie that they send with each run', async () => {
  const tempToken = await proveByPassword({ phone, password })
  const [tenant] = await tenantsFor(tempToken)
  const query = { tempToken, tenantId: tenant!.id }
  const entered = await fetch(engine.url(auth('login'), query), { method: 'POST' })
  expect(entered.headers.get('set-cookie')).toMatch(/^jwt=[\w-]+; Path=\/$/)
  const left = await fetch(engine.url(auth('logout')), { method: 'POST' })
  expect(left.headers.get('set-cookie')).toMatch(/^jwt=;/)
})

test('a code is good once, for its purpose, and for a few minutes', async () => {
  const code = await askForCode(phone, 'login')
  await expect(proveByCode(phone, 'set_password', code)).rejects.toThrow('验证码错误或已过期')
  expect(await tenantsFor(await proveByCode(phone, 'login', code))).not.toEqual([])
  await expect(proveByCode(phone, 'login', code)).rejects.toThrow('验证码错误或已过期')

  const late = await askForCode(phone, 'login')
  vi.setSystemTime(Date.now() + 6 * 60_000)
  await expect(proveByCode(phone, 'login', late)).rejects.toThrow('验证码错误或已过期')
})

test('a new user registers by a code, sets a password and has a workspace', async () => {
  const newcomer = { phone: '13900000000', loginName: 'newcomer' }
  const form = { ...newcomer, password: '', confirmPassword: '', agreement: true }
  await expect(engine.post(auth('register'), { ...form, captcha: '000000' })).rejects.toThrow('验证码')
  const captcha = await askForCode(newcomer.phone, 'register')
  const tempToken = await engine.post<string>(auth('register'), { ...form, captcha })
  await expect(proveByPassword({ phone: newcomer.phone, password: 'any' })).rejects.toThrow('密码错误')

  const passwords = { password: 'Newcomer2026', confirmPassword: 'Newcomer2026' }
  await engine.post(auth('password/set'), { ...passwords, tempToken })
  const token = await proveByPassword({ phone: newcomer.phone, password: passwords.password })
  expect(await tenantsFor(token)).toMatchObject([{ tenantType: 'personal' }])
  await expect(askForCode(newcomer.phone, 'register')).rejects.toThrow('该手机号已注册')
  const taken = { ...form, ...passwords, phone: '13900000001', captcha: '' }
  await expect(engine.post(auth('register'), taken)).rejects.toThrow('该账号名已被使用')
})

test('an expired password is replaced, by a code or by the old one', async () => {
  const phone = '13800000001'
  const mustReset = () => engine.get(auth('user/history'), { phone })
  expect(await mustReset()).toBe(true)
  await expect(proveByPassword({ phone, password })).rejects.toThrow('密码已过期')

  const tempToken = await proveByCode(phone, 'set_password', await askForCode(phone, 'set_password'))
  const first = { password: 'First2026', confirmPassword: 'First2026' }
  await expect(
    engine.post(auth('password/set'), { ...first, tempToken, confirmPassword: 'x' }),
  ).rejects.toThrow('两次输入的密码不一致')
  await engine.post(auth('password/set'), { ...first, tempToken })
  expect(await mustReset()).toBe(false)

  const change = { phone, loginName: '', newPassword: 'Second2026', confirmPassword: 'Second2026' }
  await expect(engine.post(auth('password/change'), { ...change, oldPassword: password })).rejects.toThrow(
    '原密码错误',
  )
  await engine.post(auth('password/change'), { ...change, oldPassword: first.password })
  expect(await proveByPassword({ phone, password: 'Second2026' })).toBeTruthy()
})

test('who cannot sign in is told why', async () => {
  const unknown = '13700000000'
  await expect(proveByPassword({ phone, password: 'wrong' })).rejects.toThrow('账号或密码错误')
  await expect(proveByPassword({ phone: unknown, password })).rejects.toThrow('该手机号未注册')
  await expect(proveByPassword({ loginName: 'nobody', password })).rejects.toThrow('账号不存在')
  await expect(askForCode(unknown, 'login')).rejects.toThrow('该手机号未注册')
  expect(await engine.get(auth('user/exist'), { phone: unknown })).toBe(false)

  const token = await proveByPassword({ phone: '13800000002', password })
  expect(await tenantsFor(token)).toEqual([])
  await expect(enter(token, '1')).rejects.toThrow('该空间不存在')
  vi.setSystemTime(Date.now() + 31 * 60_000)
  await expect(tenantsFor(token)).rejects.toThrow('登录已超时')
})

test('two people of one name register by their phones', async () => {
  for (const phone of ['13600000001', '13600000002']) {
    const captcha = await askForCode(phone, 'register')
    const token = await engine.post<string>(auth('register'), { phone, loginName: '张伟', captcha })
    await enter(token, (await tenantsFor(token))[0]!.id)
    expect(await engine.get(auth('user/info'))).toMatchObject({ phone, loginName: '张伟' })
  }
})
