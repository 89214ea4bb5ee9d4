/*
 * Browser tests for the user menu and for the switch to scheduling mode that starts there. Before
 * each test, the menu is rendered for a user without a display name, while the fake server reports
 * that no robot is running. Tests replace single engine answers with one-time mocks, go through
 * the dialogs and check the calls to the engine, the window and the tray.
 */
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

// With the spy option, the functions keep their real implementation and record their calls, so a
// test only has to override the answers it cares about.
vi.mock('@/api/engine/executor', { spy: true })

const hideWindow = vi.spyOn(windowManager, 'hideWindow')
const invoke = vi.spyOn(utilsManager, 'invoke').mockResolvedValue(undefined)
const button = (name: string) => page.getByRole('button', { name })

beforeEach(async () => {
  // This only drops the recorded calls. The resolved value that invoke got above stays in place
  // for every test.
  vi.clearAllMocks()
  const pinia = createPinia()
  setActivePinia(pinia)
  // The name is empty, so the menu button shows the login name. The helper choose relies on this
  // when it looks for the button demo.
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

test('if the user selects scheduling mode during a run, a dialog asks whether to stop the robot', async () => {
  vi.mocked(getExecutorStatus).mockResolvedValueOnce({ running: true })
  await choose('Switch to Scheduling Mode')
  await expect.element(page.getByText('Stop now?')).toBeVisible()
  await button('Confirm').click()
  await vi.waitFor(() => expect(stopSchedulingTask).toHaveBeenCalledOnce())
  // Confirming stops the robot, but doesn't go on to the dialog that starts scheduling mode.
  expect(page.getByText('Start Scheduling Mode').elements()).toEqual([])
})

test('if the engine rejects scheduling mode, the window stays visible in normal mode', async () => {
  useUserStore().currentTenant = { id: '8', name: 'Office', tenantType: 'enterprise' }
  await choose('Switch to Scheduling Mode')
  await page.getByRole('checkbox').click()
  // Only the first attempt is rejected. The second click on Confirm below gets the normal answer
  // and succeeds.
  vi.mocked(startSchedulingMode).mockRejectedValueOnce(new ReportedError('Refused'))
  await button('Confirm').click()
  // The ticked checkbox arrives at the engine as start_watch.
  await vi.waitFor(() => expect(startSchedulingMode).toHaveBeenCalledWith({ start_watch: true }))
  // The window may be hidden and the mode changed only after the engine has accepted.
  expect([hideWindow.mock.calls.length, useAppModeStore().appMode]).toEqual([0, 'normal'])

  await button('Confirm').click()
  await vi.waitFor(() => expect(hideWindow).toHaveBeenCalledOnce())
  expect(invoke).toHaveBeenCalledWith('tray_change', { mode: 'scheduling', status: 'idle' })
  expect(useAppModeStore().appMode).toBe('scheduling')
})

test('while scheduling mode is starting, the dialog "Start Scheduling Mode" cannot be cancelled', async () => {
  // The pending promise keeps the start unfinished, so the dialog can be examined in this state.
  const answer = createDeferred()
  vi.mocked(startSchedulingMode).mockReturnValueOnce(answer.promise)
  await choose('Switch to Scheduling Mode')
  await button('Confirm').click()
  await expect.element(button('Cancel')).toBeDisabled()
  // The window is still hidden after the answer arrives, so this click hasn't abandoned the start.
  await button('Close').click()
  answer.resolve()
  await vi.waitFor(() => expect(hideWindow).toHaveBeenCalledOnce())
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test("if the engine doesn't report whether a robot is running, the dialog for scheduling mode still opens", async () => {
  // JSON.parse returns the type any, so null gets past the type check although the function
  // promises an object.
  vi.mocked(getExecutorStatus).mockResolvedValueOnce(JSON.parse('null'))
  await choose('Switch to Scheduling Mode')
  await button('Cancel').click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('if the workspace is personal, the user menu contains no item for scheduling mode', async () => {
  useUserStore().currentTenant = { id: '7', name: 'Home', tenantType: 'personal' }
  await button('demo').click()
  // The locator has to match a single element, so this also shows that Logout is the only item.
  await expect.element(page.getByRole('menuitem')).toHaveTextContent('Logout')
})
