import { installFakeServer } from '@/account/fake-service'
import { useUserStore } from '@/account/user-store'
import { getExecutorStatus, startSchedulingMode, stopSchedulingTask } from '@/api/engine/executor'
import { ReportedError } from '@/foundation/page/failures'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import { createDeferred } from '@/foundation/helpers/promises'
import { ConfigProvider } from '@/ui'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { useAppModeStore } from '@/app/app-mode-store'
import UserInfo from './UserInfo.vue'

vi.mock('@/api/engine/executor', { spy: true })

const hideWindow = vi.spyOn(windowManager, 'hideWindow')
const invoke = vi.spyOn(utilsManager, 'invoke').mockResolvedValue(undefined)
const button = (name: string) => page.getByRole('button', { name })

beforeEach(async () => {
  vi.clearAllMocks()
  const pinia = createPinia()
  setActivePinia(pinia)
  installFakeServer({
    '/rpa-auth/user/info': { name: '', loginName: 'demo' },
    '/scheduler/executor/status': { running: false },
  })
  await useUserStore().getUserInfo()
  render(ConfigProvider, {
    slots: { default: () => h(UserInfo) },
    global: { plugins: [pinia], stubs: { transition: false } },
  })
})

async function choose(entry: string): Promise<void> {
  await button('demo').click()
  await page.getByRole('menuitem', { name: entry }).click()
}

test('while a robot runs, offers to stop it and does nothing else', async () => {
  vi.mocked(getExecutorStatus).mockResolvedValueOnce({ running: true })
  await choose('Switch to Scheduling Mode')
  await expect.element(page.getByText('Stop now?')).toBeVisible()
  await button('Confirm').click()
  await vi.waitFor(() => expect(stopSchedulingTask).toHaveBeenCalledOnce())
  expect(page.getByText('Start Scheduling Mode').elements()).toEqual([])
})

test('scheduling mode begins only once the engine has agreed to it', async () => {
  useUserStore().currentTenant = { id: '8', name: 'Office', tenantType: 'enterprise' }
  await choose('Switch to Scheduling Mode')
  await page.getByRole('checkbox').click()
  vi.mocked(startSchedulingMode).mockRejectedValueOnce(new ReportedError('Refused'))
  await button('Confirm').click()
  await vi.waitFor(() => expect(startSchedulingMode).toHaveBeenCalledWith({ start_watch: true }))
  expect([hideWindow.mock.calls.length, useAppModeStore().appMode]).toEqual([0, 'normal'])

  await button('Confirm').click()
  await vi.waitFor(() => expect(hideWindow).toHaveBeenCalledOnce())
  expect(invoke).toHaveBeenCalledWith('tray_change', { mode: 'scheduling', status: 'idle' })
  expect(useAppModeStore().appMode).toBe('scheduling')
})

test('scheduling mode cannot be cancelled while it begins', async () => {
  const answer = createDeferred()
  vi.mocked(startSchedulingMode).mockReturnValueOnce(answer.promise)
  await choose('Switch to Scheduling Mode')
  await button('Confirm').click()
  await expect.element(button('Cancel')).toBeDisabled()
  await button('Close').click()
  answer.resolve()
  await vi.waitFor(() => expect(hideWindow).toHaveBeenCalledOnce())
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('an engine that does not say what runs keeps nobody from the choice', async () => {
  vi.mocked(getExecutorStatus).mockResolvedValueOnce(JSON.parse('null'))
  await choose('Switch to Scheduling Mode')
  await button('Cancel').click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('a personal workspace has no scheduling mode', async () => {
  useUserStore().currentTenant = { id: '7', name: 'Home', tenantType: 'personal' }
  await button('demo').click()
  await expect.element(page.getByRole('menuitem')).toHaveTextContent('Logout')
})
