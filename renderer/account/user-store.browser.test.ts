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
let asked: string[]

beforeEach(async () => {
  setActivePinia(createPinia())
  answers = { [entitlement]: { moduleDesigner: true, moduleExecutor: true } }
  asked = installFakeServer(answers)
  await router.push('/actuator')
})

const shownRoute = () => router.currentRoute.value.name

test('a reload stays where it is, a switch goes to the first module that the workspace may use', async () => {
  const user = useUserStore()
  await user.switchTenant(home)
  expect(shownRoute()).toBe('actuator')

  await user.switchTenant(office)
  await vi.waitFor(() => expect(shownRoute()).toBe('designer'))

  answers[entitlement] = { moduleExecutor: true }
  await user.switchTenant(home)
  await vi.waitFor(() => expect(shownRoute()).toBe('actuator'))

  const requestCount = asked.length
  await user.switchTenant(home)
  expect(asked).toHaveLength(requestCount)
})

test('of two switches only the later one decides what is shown', async () => {
  const slow = createDeferred<object>()
  answers[entitlement] = slow.promise
  const user = useUserStore()
  const first = user.switchTenant(home)
  await vi.waitFor(() => expect(asked).toContain(entitlement))
  answers[entitlement] = { moduleExecutor: true }
  await user.switchTenant(office)
  slow.resolve({ moduleDesigner: true })
  await first
  expect(user.currentTenant).toEqual(office)
  expect(shownRoute()).toBe('actuator')
})

test('modules that can not be asked for after a switch are asked for again', async () => {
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

test('a switch waits until the running robot has stopped, and is given up when the user wants that', async () => {
  const user = useUserStore()
  await user.beforeSwitch()

  answers[status] = { running: true }
  const refused = user.beforeSwitch()
  refused.catch(() => {})
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(refused).rejects.toThrow('User canceled switching')
  expect(asked).not.toContain('/scheduler/executor/stop_list')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()

  let isAllowed = false
  const allowed = user.beforeSwitch().then(() => (isAllowed = true))
  await page.getByRole('button', { name: 'Confirm' }).click()
  await vi.waitFor(() => expect(asked).toContain('/scheduler/executor/stop_list'))
  expect(isAllowed).toBe(false)
  answers[status] = { running: false }
  await allowed
})
