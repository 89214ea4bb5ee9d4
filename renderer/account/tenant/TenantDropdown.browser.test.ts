import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { installFakeServer, Refusal } from '../fake-service'
import TenantDropdown from './TenantDropdown.vue'

const home = { id: '7', name: '家里', tenantType: 'personal' }
const office = { id: '8', name: 'Office', tenantType: 'enterprise_pro' }
const LIST_PATH = '/rpa-auth/tenant/list'
const SWITCH_PATH = '/rpa-auth/tenant/switch'

let answers: Record<string, unknown>
let requestedPaths: string[]

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue()
  localStorage.setItem('tenantId', office.id)
  sessionStorage.clear()
  answers = { [LIST_PATH]: [home, office] }
  requestedPaths = installFakeServer(answers)
})
afterEach(() => message.destroy())

function renderDropdown(beforeSwitch?: () => Promise<void>) {
  const { emitted } = render(TenantDropdown, { props: { beforeSwitch } })
  return () => emitted<{ id: string }[]>('switchTenant')?.map(([tenant]) => tenant?.id)
}

const getWorkspaceButton = (name: string) => page.getByRole('button', { name })

test('if the user double-clicks a workspace, only one request to switch the workspace is sent', async () => {
  const getEnteredIds = renderDropdown()
  await getWorkspaceButton('Office Enterprise').click()
  expect([getEnteredIds(), requestedPaths]).toEqual([['8'], [LIST_PATH]])

  await getWorkspaceButton('家里 Personal Free').dblClick()
  await vi.waitFor(() => expect(getEnteredIds()).toEqual(['8', '7']))
  expect(requestedPaths).toEqual([LIST_PATH, `${SWITCH_PATH}?tenantId=7`])
  expect(localStorage.getItem('tenantId')).toBe('7')
})

test('if the stored workspace no longer exists, the client opens the first workspace', async () => {
  localStorage.setItem('tenantId', '99')
  const beforeSwitch = vi.fn(async () => {})
  const getEnteredIds = renderDropdown(beforeSwitch)
  await vi.waitFor(() => expect(getEnteredIds()).toEqual(['7']))
  expect(beforeSwitch).toHaveBeenCalledOnce()
  expect(localStorage.getItem('tenantId')).toBe('7')
})

test('if a switch to another workspace is cancelled or fails, the current workspace stays selected', async () => {
  const beforeSwitch = vi.fn(async () => {})
  beforeSwitch.mockRejectedValueOnce(new ReportedError('cancelled'))
  answers[SWITCH_PATH] = new Refusal('Not open to you')
  const getEnteredIds = renderDropdown(beforeSwitch)
  await getWorkspaceButton('Office').click()
  await getWorkspaceButton('家里').click()
  expect(requestedPaths).toEqual([LIST_PATH])

  await getWorkspaceButton('Office').click()
  await getWorkspaceButton('家里').click()
  await expect.element(page.getByText('Not open to you')).toBeVisible()
  expect(getEnteredIds()).toEqual(['8'])
  expect(localStorage.getItem('tenantId')).toBe('8')
})

test("if the server doesn't respond to a workspace switch, the client repeats the switch after a reload", async () => {
  answers[SWITCH_PATH] = new Error('Network Error')
  const getEnteredIds = renderDropdown()
  await getWorkspaceButton('Office').click()
  await getWorkspaceButton('家里').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Failed to enter space')
  await expect.element(getWorkspaceButton('Office')).not.toBeInTheDocument()

  // Render the component a second time, as after a reload of the page.
  answers[SWITCH_PATH] = undefined
  requestedPaths.length = 0
  const getEnteredIdsAfterReload = renderDropdown()
  await vi.waitFor(() => expect(getEnteredIdsAfterReload()).toEqual(['7']))
  expect([getEnteredIds(), requestedPaths]).toEqual([['8'], [LIST_PATH, `${SWITCH_PATH}?tenantId=7`]])
})

test.each([LIST_PATH, SWITCH_PATH])(
  'if the request %s fails while the client starts, the Retry button opens the workspace',
  async (path) => {
    localStorage.removeItem('tenantId')
    answers[path] = new Error('Network Error')
    const getEnteredIds = renderDropdown()
    const retry = page.getByRole('button', { name: 'Retry' })
    await expect.element(retry).toBeVisible()
    message.destroy()
    answers[LIST_PATH] = [home, office]
    answers[SWITCH_PATH] = undefined
    await retry.click()
    await vi.waitFor(() => expect(getEnteredIds()).toEqual(['7']))
  },
)

test('if a workspace has no name, the user can still select all workspaces in the list', async () => {
  answers[LIST_PATH] = [{ id: '9', name: null, tenantType: 'personal' }, office]
  const getEnteredIds = renderDropdown()
  await getWorkspaceButton('Office').click()
  await getWorkspaceButton('Personal Free').click()
  await vi.waitFor(() => expect(getEnteredIds()).toEqual(['8', '9']))
})
