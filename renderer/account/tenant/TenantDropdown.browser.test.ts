import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { installFakeServer, Refusal } from '../fake-service'
import TenantDropdown from './TenantDropdown.vue'

const home = { id: '7', name: '家里', tenantType: 'personal' }
const office = { id: '8', name: 'Office', tenantType: 'enterprise_pro' }
const list = '/rpa-auth/tenant/list'
const change = '/rpa-auth/tenant/switch'

let answers: Record<string, unknown>
let asked: string[]

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue()
  localStorage.setItem('tenantId', office.id)
  sessionStorage.clear()
  answers = { [list]: [home, office] }
  asked = installFakeServer(answers)
})
afterEach(() => message.destroy())

function show(beforeSwitch?: () => Promise<void>) {
  const { emitted } = render(TenantDropdown, { props: { beforeSwitch } })
  return () => emitted<{ id: string }[]>('switchTenant')?.map(([tenant]) => tenant?.id)
}

const tile = (name: string) => page.getByRole('button', { name })

test('takes up the workspace that is entered already, and switches by one request', async () => {
  const entered = show()
  await tile('Office Enterprise').click()
  expect([entered(), asked]).toEqual([['8'], [list]])

  await tile('家里 Personal Free').dblClick()
  await vi.waitFor(() => expect(entered()).toEqual(['8', '7']))
  expect(asked).toEqual([list, `${change}?tenantId=7`])
  expect(localStorage.getItem('tenantId')).toBe('7')
})

test('enters the first workspace when the stored one is gone', async () => {
  localStorage.setItem('tenantId', '99')
  const beforeSwitch = vi.fn(async () => {})
  const entered = show(beforeSwitch)
  await vi.waitFor(() => expect(entered()).toEqual(['7']))
  expect(beforeSwitch).toHaveBeenCalledOnce()
  expect(localStorage.getItem('tenantId')).toBe('7')
})

test('stays when the host refuses, or the service does', async () => {
  const beforeSwitch = vi.fn(async () => {})
  beforeSwitch.mockRejectedValueOnce(new ReportedError('cancelled'))
  answers[change] = new Refusal('Not open to you')
  const entered = show(beforeSwitch)
  await tile('Office').click()
  await tile('家里').click()
  expect(asked).toEqual([list])

  await tile('Office').click()
  await tile('家里').click()
  await expect.element(page.getByText('Not open to you')).toBeVisible()
  expect(entered()).toEqual(['8'])
  expect(localStorage.getItem('tenantId')).toBe('8')
})

test('after a switch without an answer, names no workspace until the session is known to be in one', async () => {
  answers[change] = new Error('Network Error')
  const entered = show()
  await tile('Office').click()
  await tile('家里').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Failed to enter space')
  await expect.element(tile('Office')).not.toBeInTheDocument()

  // Render the component a second time, as after a reload of the page.
  answers[change] = undefined
  asked.length = 0
  const enteredAnew = show()
  await vi.waitFor(() => expect(enteredAnew()).toEqual(['7']))
  expect([entered(), asked]).toEqual([['8'], [list, `${change}?tenantId=7`]])
})

test.each([list, change])('a start that fails at %s can be tried again', async (path) => {
  localStorage.removeItem('tenantId')
  answers[path] = new Error('Network Error')
  const entered = show()
  const retry = page.getByRole('button', { name: 'Retry' })
  await expect.element(retry).toBeVisible()
  message.destroy()
  answers[list] = [home, office]
  answers[change] = undefined
  await retry.click()
  await vi.waitFor(() => expect(entered()).toEqual(['7']))
})

test('a workspace without a name leaves the list usable', async () => {
  answers[list] = [{ id: '9', name: null, tenantType: 'personal' }, office]
  const entered = show()
  await tile('Office').click()
  await tile('Personal Free').click()
  await vi.waitFor(() => expect(entered()).toEqual(['8', '9']))
})
