/*
 * Operates real dialogs in the browser, both the `GlobalModal` component and the questions that
 * `confirm` opens. The tests cover which actions may close a dialog, what the promise of `confirm`
 * resolves to, and how often `onOk` runs. Dialogs are drawn outside the rendered component, so
 * they are looked up in the whole page, and most tests use texts of their own to find them.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { createDeferred } from '../helpers/promises'
import { ReportedError } from './failures'
import { confirm, GlobalModal } from './global-modal'

test("the close button closes a GlobalModal, but the Escape key doesn't", async () => {
  // A plain variable, so changing it doesn't render the dialog again. It only records what the
  // dialog asks for through `update:open`.
  let open = true
  const screen = render(GlobalModal, {
    props: { open, title: 'Rename', class: 'rename', 'onUpdate:open': (value: boolean) => (open = value) },
    slots: { default: 'Name', footer: 'Foot' },
  })
  const dialog = screen.baseElement.querySelector('.ant-modal')
  expect(dialog?.classList).toContain('global-modal')
  expect(dialog?.classList).toContain('rename')
  await expect.element(screen.getByText('Foot')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  expect(open).toBe(true)
  await screen.getByRole('button', { name: 'Close' }).first().click()
  expect(open).toBe(false)
})

test("the Escape key doesn't close a confirmation dialog", async () => {
  let confirmed = false
  GlobalModal.confirm({ title: 'Delete?', okText: 'Yes', onOk: () => void (confirmed = true) })
  // Looked up anew on each call, because the dialog isn't in the page immediately after `confirm`
  // returns.
  const button = () => document.querySelector<HTMLElement>('.ant-modal-confirm .ant-btn-primary')
  await expect.poll(button).not.toBeNull()
  await userEvent.keyboard('{Escape}')
  expect(document.querySelector('.ant-modal-centered .ant-modal-confirm')).not.toBeNull()
  button()?.click()
  expect(confirmed).toBe(true)
})

test('if the abort signal of a confirmation dialog fires, the dialog closes and confirm returns false', async () => {
  const controller = new AbortController()
  const answer = confirm({ title: 'Leave?', signal: controller.signal })
  await expect.element(page.getByText('Leave?')).toBeVisible()
  controller.abort()
  expect(await answer).toBe(false)
  await expect.element(page.getByText('Leave?')).not.toBeInTheDocument()
})

test('if the action of a confirmation dialog fails, the dialog stays open', async () => {
  // Only the first call is rejected; later calls return undefined and count as success.
  const onOk = vi.fn().mockRejectedValueOnce(new ReportedError('In use'))
  const answer = confirm({ title: 'Remove?', okText: 'Remove it', onOk })
  await page.getByText('Remove it').click()
  // The second click of the pair must not run the action again: one failed call and one successful
  // call make two.
  await page.getByText('Remove it').dblClick()
  expect(await answer).toBe(true)
  expect(onOk).toHaveBeenCalledTimes(2)
  await expect.element(page.getByText('Remove?')).not.toBeInTheDocument()
})

test('if the user clicks OK right after Cancel in a confirmation dialog, the click on OK is ignored', async () => {
  const onOk = vi.fn()
  const answer = confirm({ title: 'Erase?', okText: 'Erase it', cancelText: 'Keep it', onOk })
  await expect.element(page.getByText('Erase?')).toBeVisible()
  // Both buttons are looked up before the first click, and both events are dispatched without a
  // pause. The click on OK therefore arrives when the question is already answered but its button
  // still exists.
  const buttons = ['Keep it', 'Erase it'].map((name) => page.getByRole('button', { name }).element())
  for (const button of buttons) button.dispatchEvent(new MouseEvent('click'))
  expect(await answer).toBe(false)
  expect(onOk).not.toHaveBeenCalled()
  await expect.element(page.getByText('Erase?')).not.toBeInTheDocument()
})

test('while the action of a confirmation dialog is running, the Cancel button is disabled', async () => {
  // Keeps `onOk` running until the test resolves it, so that the disabled button can be observed
  // in between.
  const action = createDeferred<void>()
  const answer = confirm({ okText: 'Send it', cancelText: 'Not now', onOk: () => action.promise })
  await page.getByText('Send it').click()
  await expect.element(page.getByRole('button', { name: 'Not now' })).toBeDisabled()
  action.resolve()
  expect(await answer).toBe(true)
})
