/*
 * Checks what a request to close the window leads to: a dialog that offers quitting or the tray,
 * or only a `leaveEditor` event while the editor is open. The tests call `requestClose` in place
 * of the window and observe spies on the window functions. The setting file is mocked, so the
 * saved choice can be read from the recorded calls.
 */
import { writeSettingFile } from '@/app/settings/user-setting-requests'
import { eventBus_default } from '@/foundation/page/event-bus'
import { setRouter } from '@/foundation/page/navigation'
import { windowManager } from '@/foundation/platform/platform'
import { ConfigProvider } from '@/ui'
import { createPinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import CloseHandler from './CloseHandler.vue'

vi.mock('@/app/settings/user-setting-requests', () => ({
  readSettingFile: async () => ({}),
  writeSettingFile: vi.fn(),
}))

vi.mock('@/api/engine/auto-start')

const hideWindow = vi.spyOn(windowManager, 'hideWindow')
const closeWindow = vi.spyOn(windowManager, 'closeWindow')
/**
 * Set when the rendered handler registers its callback, so it can be called only after `render`.
 */
let requestClose: () => void
vi.spyOn(windowManager, 'onWindowClose').mockImplementation((callback) => {
  requestClose = callback
  return () => {}
})

/**
 * No route is open until the last test opens `/arrange`. So the tests before it run without
 * `closeConfirm: false` and get the dialog.
 */
const router = createRouter({
  history: createMemoryHistory(),
  routes: [{ path: '/arrange', component: { render: () => null }, meta: { closeConfirm: false } }],
})
setRouter(router)

const dialog = page.getByRole('dialog')

beforeEach(() => {
  // Clears the recorded calls but keeps the mock of `onWindowClose`, which `requestClose` depends
  // on.
  vi.clearAllMocks()
  render(ConfigProvider, {
    slots: { default: () => h(CloseHandler) },
    global: { plugins: [createPinia()], stubs: { transition: false } },
  })
})

/**
 * Waits until the dialog is gone, so that the next request can't find the old one.
 */
async function answer(button: 'Confirm' | 'Cancel'): Promise<void> {
  await page.getByRole('button', { name: button }).click()
  await expect.element(dialog).not.toBeInTheDocument()
}

test('if the user closes the window, the client quits only after the user has confirmed a dialog', async () => {
  // The second request arrives while the first is still unanswered and must not open another
  // dialog.
  requestClose()
  requestClose()
  await expect.element(page.getByRole('radio', { name: 'Exit Program' })).toBeChecked()
  expect(dialog.elements()).toHaveLength(1)
  expect(closeWindow).not.toHaveBeenCalled()
  await answer('Confirm')
  expect(closeWindow).toHaveBeenCalledExactlyOnceWith()
  expect(hideWindow).not.toHaveBeenCalled()
})

test('if the user selects Minimize to Tray in the close dialog and cancels, the choice is still saved', async () => {
  requestClose()
  await page.getByText('Minimize to Tray').click()
  await answer('Cancel')
  expect(hideWindow).not.toHaveBeenCalled()
  // Cancelling leaves the window open but still writes `closeMainPage: true`, which stands for the
  // tray. The next dialog starts with this choice, so confirming it hides the window without a new
  // selection.
  const written = vi.mocked(writeSettingFile).mock.calls.map(([setting]) => setting)
  expect(written).toMatchObject([{ commonSetting: { closeMainPage: true } }])

  requestClose()
  await answer('Confirm')
  expect(hideWindow).toHaveBeenCalledOnce()
  expect(closeWindow).not.toHaveBeenCalled()
})

test('if the editor is open, the close button of the window closes only the editor and not the client', async () => {
  const leave = vi.fn()
  // Listens in place of the editor, which isn't rendered here.
  eventBus_default.$once('leaveEditor', leave)
  await router.push('/arrange')
  requestClose()
  expect(leave).toHaveBeenCalledOnce()
  await expect.element(dialog).not.toBeInTheDocument()
})
