import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createMemoryHistory, createRouter } from 'vue-router'
import { setRouter } from '@/foundation/page/navigation'
import { createDeferred } from '@/foundation/helpers/promises'
import { installFakeServer } from './fake-service'
import { useUserStore } from './user-store'

const entitlement = '/api/rpa-auth/user/entitlement'
const status = '/scheduler/executor/status'
const component = {}
const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { path: '/designer', name: 'designer', component, meta: { permission: true } },
    { path: '/actuator', name: 'actuator', component, meta: { permission: true } },
  ],
})
setRouter(router)

const home = { id: '7', name: 'Home' }
const office = { id: '8', name: 'Office' }
let answers: Record<string, unknown>
let requestedPaths: string[]

beforeEach(async () => {
  setActivePinia(createPinia())
  answers = { [entitlement]: { moduleDesigner: true, moduleExecutor: true } }
  requestedPaths = installFakeServer(answers)
  await router.push('/actuator')
})

const shownRoute = () => router.currentRoute.value.name

test('if the user switches to another workspace, the client opens the first permitted page', async () => {
  const user = useUserStore()
  await user.switchTenant(home)
  expect(shownRoute()).toBe('actuator')

  await user.switchTenant(office)
  await vi.waitFor(() => expect(shownRoute()).toBe('designer'))

  answers[entitlement] = { moduleExecutor: true }
  await user.switchTenant(home)
  await vi.waitFor(() => expect(shownRoute()).toBe('actuator'))

  const requestCount = requestedPaths.length
  await user.switchTenant(home)
  expect(requestedPaths).toHaveLength(requestCount)
})

test('if the user switches the workspace twice, the client shows the last selected workspace', async () => {
  const slowResponse = createDeferred<object>()
  answers[entitlement] = slowResponse.promise
  const user = useUserStore()
  const first = user.switchTenant(home)
  await vi.waitFor(() => expect(requestedPaths).toContain(entitlement))
  answers[entitlement] = { moduleExecutor: true }
  await user.switchTenant(office)
  slowResponse.resolve({ moduleDesigner: true })
  await first
  expect(user.currentTenant).toEqual(office)
  expect(shownRoute()).toBe('actuator')
})

test("if the permissions can't be loaded after a workspace switch, the user can load them again", async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const user = useUserStore()
  await user.switchTenant(home)
  answers[entitlement] = new Error('Network Error')
  const switched = user.switchTenant(office)
  const retry = page.getByRole('button', { name: 'Retry' })
  await expect.element(retry).toBeVisible()
  answers[entitlement] = { moduleDesigner: true }
  await retry.click()
  await switched
  await vi.waitFor(() => expect(shownRoute()).toBe('designer'))
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('if a robot is running, the workspace is switched only after the robot has stopped', async () => {
  const user = useUserStore()
  await user.beforeSwitch()

  answers[status] = { running: true }
  const refused = user.beforeSwitch()
  refused.catch(() => {})
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(refused).rejects.toThrow('User canceled switching')
  expect(requestedPaths).not.toContain('/scheduler/executor/stop_list')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()

  let isAllowed = false
  const allowed = user.beforeSwitch().then(() => (isAllowed = true))
  await page.getByRole('button', { name: 'Confirm' }).click()
  await vi.waitFor(() => expect(requestedPaths).toContain('/scheduler/executor/stop_list'))
  expect(isAllowed).toBe(false)
  answers[status] = { running: false }
  await allowed
})
