/*
 * Renders the recorder page with the window calls replaced by spies and follows a click on Done.
 * The steps must go to the main window first, and the recorder may hide only after a `hide`
 * message has come back.
 */
import { createPinia } from 'pinia'
import { expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { installFakePicker } from '@/automation/picking/fake-picker'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import { useRecordStore } from './record-store'
import RecordPage from './RecordPage.vue'

test('if the user clicks Done, the recorder stays visible until the editor has received the steps', async () => {
  installFakePicker()
  // The spy keeps the listeners that the page registers, so that the test can call them later in
  // place of the main window.
  const listenEvent = vi.spyOn(utilsManager, 'listenEvent').mockReturnValue(() => {})
  const emitTo = vi.spyOn(windowManager, 'emitTo').mockResolvedValue(true)
  const hideWindow = vi.spyOn(windowManager, 'hideWindow').mockResolvedValue()
  onTestFinished(() => void vi.restoreAllMocks())
  const pinia = createPinia()
  render(RecordPage, { global: { plugins: [pinia] } })
  // The page and this call share one Pinia instance, so the step appears in the store that the
  // page uses.
  useRecordStore(pinia).takeOver([{ action: 'input', name: 'a' }])

  await page.getByRole('button', { name: 'Done' }).click()
  await expect.poll(() => emitTo.mock.lastCall).toMatchObject([{ target: 'main', type: 'save' }])
  expect(hideWindow).not.toHaveBeenCalled()
  // Every registered listener gets the message, so the test doesn't depend on which of them
  // handles `hide`.
  for (const [, listener] of listenEvent.mock.calls) {
    Reflect.apply(listener, null, [{ from: 'main', target: 'record', type: 'hide', data: '' }])
  }
  expect(hideWindow).toHaveBeenCalledOnce()
})
