import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import type { RouteRecordRaw } from 'vue-router'
import { createDeferred } from '@/foundation/helpers/promises'
import { installFakeServer } from './fake-service'
import { findFirstPermittedRoute, usePermissionStore } from './permission-store'

const entitlement = '/api/rpa-auth/user/entitlement'
const component = {}
const routes: RouteRecordRaw[] = [
  { path: '/arrange', name: 'arrange', component },
  { path: '/designer', name: 'designer', component, meta: { permission: true } },
  {
    path: '/more',
    component,
    children: [{ path: 'run', name: 'run', component, meta: { permission: true, resource: 'actuator' } }],
  },
]

beforeEach(() => setActivePinia(createPinia()))

test.each([
  [
    { moduleMarket: 1, moduleDesigner: 'yes', moduleExecutor: true },
    ['designer', 'actuator', 'applicationMarket'],
    'designer',
  ],
  [{ moduleDesigner: 0, moduleExecutor: true, other: true }, ['actuator'], 'run'],
  [{ moduleDesigner: '', moduleConsole: true }, ['console'], undefined],
  [{}, [], undefined],
])('%j opens %j', async (flags, resources, firstRoute) => {
  installFakeServer({ [entitlement]: flags })
  const permissions = usePermissionStore()
  await permissions.initPermission()
  expect(permissions.permissionAction.map(({ resource }) => resource)).toEqual(resources)
  expect(permissions.fetched).toBe(true)
  expect(permissions.can('designer', 'edit')).toBe(false)
  expect(findFirstPermittedRoute(permissions, routes)?.name).toBe(firstRoute)
})

test('a failure grants nothing and refuses nothing: the next one who asks tries again', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const answers: Record<string, unknown> = { [entitlement]: new Error('Network Error') }
  const asked = installFakeServer(answers)
  const permissions = usePermissionStore()
  await Promise.all([permissions.initPermission(), permissions.initPermission()])
  expect([permissions.fetched, asked.length]).toEqual([false, 1])

  answers[entitlement] = { moduleDesigner: true }
  await permissions.initPermission()
  await permissions.initPermission()
  expect([permissions.can('designer'), asked.length]).toEqual([true, 2])
})

test('after a reset, only the answer for the new workspace counts, also for those who waited before', async () => {
  const old = createDeferred<object>()
  const answers: Record<string, unknown> = { [entitlement]: old.promise }
  const asked = installFakeServer(answers)
  const permissions = usePermissionStore()
  const waiting = permissions.initPermission()
  await vi.waitFor(() => expect(asked).toHaveLength(1))

  answers[entitlement] = { moduleExecutor: true }
  permissions.reset()
  void permissions.initPermission()
  old.resolve({ moduleDesigner: true })
  await waiting
  expect([permissions.can('designer'), permissions.can('actuator')]).toEqual([false, true])
})

test('a workspace whose modules cannot be asked for has none of the one before', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const answers: Record<string, unknown> = { [entitlement]: { moduleDesigner: true } }
  installFakeServer(answers)
  const permissions = usePermissionStore()
  await permissions.initPermission()
  answers[entitlement] = new Error('Network Error')
  permissions.reset()
  await permissions.initPermission()
  expect([permissions.can('designer'), permissions.fetched]).toEqual([false, false])
})
