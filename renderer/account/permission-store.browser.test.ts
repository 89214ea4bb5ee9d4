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
])(
  'if the server returns the permissions %j, the user may open these areas: %j',
  async (flags, resources, firstRoute) => {
    installFakeServer({ [entitlement]: flags })
    const permissions = usePermissionStore()
    await permissions.initPermission()
    expect(permissions.permissionAction.map(({ resource }) => resource)).toEqual(resources)
    expect(permissions.fetched).toBe(true)
    expect(permissions.can('designer', 'edit')).toBe(false)
    expect(findFirstPermittedRoute(permissions, routes)?.name).toBe(firstRoute)
  },
)

test("if the permissions can't be loaded, the next call of initPermission sends a new request", async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const answers: Record<string, unknown> = { [entitlement]: new Error('Network Error') }
  const requestedPaths = installFakeServer(answers)
  const permissions = usePermissionStore()
  await Promise.all([permissions.initPermission(), permissions.initPermission()])
  expect([permissions.fetched, requestedPaths.length]).toEqual([false, 1])

  answers[entitlement] = { moduleDesigner: true }
  await permissions.initPermission()
  await permissions.initPermission()
  expect([permissions.can('designer'), requestedPaths.length]).toEqual([true, 2])
})

test('if the workspace changes during a request, only the permissions of the new workspace are used', async () => {
  const oldResponse = createDeferred<object>()
  const answers: Record<string, unknown> = { [entitlement]: oldResponse.promise }
  const requestedPaths = installFakeServer(answers)
  const permissions = usePermissionStore()
  const waiting = permissions.initPermission()
  await vi.waitFor(() => expect(requestedPaths).toHaveLength(1))

  answers[entitlement] = { moduleExecutor: true }
  permissions.reset()
  void permissions.initPermission()
  oldResponse.resolve({ moduleDesigner: true })
  await waiting
  expect([permissions.can('designer'), permissions.can('actuator')]).toEqual([false, true])
})

test("if the permissions of a new workspace can't be loaded, the old permissions are removed", async () => {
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
