/*
 * Checks offline mode from two sides: what a running engine answers without an account, and how
 * the mode is detected from the work folder and the arguments. The second test borrows the work
 * folder of the engine that the first one queries, and its steps build on each other.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { isOfflineMode } from './offline-mode'
import { startTestEngine } from './test-engine'

const engine = await startTestEngine({ isOffline: true })

test('in offline mode, the engine reports a signed-in user with a personal workspace', async () => {
  expect(await engine.get('/api/rpa-auth/login-status')).toBe(true)
  expect(await engine.get('/api/rpa-auth/tenant/list')).toMatchObject([{ id: '1', tenantType: 'personal' }])
  await engine.postQuery('/api/rpa-auth/tenant/switch', { tenantId: '1' })
  expect(Object.values(await engine.get<object>('/api/rpa-auth/user/entitlement'))).toEqual([
    true,
    true,
    true,
    true,
  ])

  // A complete account, so that the refusals below come from the mode and not from a missing
  // field.
  const account = { phone: '13900000000', loginName: 'new', password: 'New2026', confirmPassword: 'New2026' }
  for (const request of ['pre-authenticate', 'register', 'password/change', 'logout']) {
    await expect(engine.post(`/api/rpa-auth/${request}`, account)).rejects.toThrow('请先退出离线模式')
  }
  expect(await engine.get('/api/rpa-auth/user/exist', { phone: account.phone })).toBe(false)
})

test('isOfflineMode returns true if offline.flag exists or if conf.yaml contains offline_mode: true', () => {
  const { workFolder } = engine
  const conf = join(workFolder, 'conf.yaml')
  const isOffline = () => isOfflineMode(workFolder, ['-m', 'engine', `--conf=${conf}`])
  // Neither file exists yet: a `--conf` path that leads nowhere counts as false instead of failing
  // on the read.
  expect(isOffline()).toBe(false)
  writeFileSync(conf, 'remote_addr: http://localhost\noffline_mode: false\n')
  expect(isOffline()).toBe(false)
  writeFileSync(conf, 'offline_mode: true\n')
  expect(isOffline()).toBe(true)
  // An empty YAML file parses to null, which has no `offline_mode` to read.
  writeFileSync(conf, '')
  expect(isOffline()).toBe(false)
  // conf.yaml is still empty here, so the flag alone has to turn the result to true.
  writeFileSync(join(workFolder, 'offline.flag'), '')
  expect(isOffline()).toBe(true)
})
