/*
 * Checks what survives in parameter dialogs when a session ends. Both tests type something, emit
 * `store-typed-text`, call `storeAndReportPageWork` and then open the dialog anew. The first test
 * also uses a router to see when leaving the page is blocked, and a second action to see that
 * texts aren't mixed up. The second test covers a dialog whose content is a list of rules instead
 * of a single text.
 */
import { useUserStore } from '@/account/user-store'
import { eventBus_default } from '@/foundation/page/event-bus'
import { getOpenModals } from '@/foundation/page/modals'
import { setRouter } from '@/foundation/page/navigation'
import { storeAndReportPageWork } from '@/foundation/page/unsaved-work'
import { ConfigProvider } from '@/ui'
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createNode, openFakeRobot } from '../../project/fake-robot'
import { emailTextReplaceModal, textareaModal } from './form-modals'

test('if the session expires, text typed in the dialog of an action is restored only for this action', async () => {
  const component = { render: () => null }
  const paths = ['/editor', '/list'].map((path) => ({ path, component }))
  const router = createRouter({ history: createMemoryHistory(), routes: paths })
  await router.push('/editor')
  setRouter(router)
  // Both actions are in the same flow and use the same parameter name, so only their ids keep the
  // two records apart.
  const [editedAction, otherAction] = [createNode(), createNode()]
  const { flow } = await openFakeRobot({ main: [editedAction, otherAction] })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  render(ConfigProvider)
  const field = page.getByRole('dialog').getByRole('textbox')
  async function openFor({ id }: { id: string }): Promise<void> {
    for (const modal of [...getOpenModals()]) modal.remove()
    await expect.element(field).not.toBeInTheDocument()
    // `useParameterDialogProtection` builds its record from the active action once, so the
    // selection has to come before `open`.
    flow.selectNodes(id)
    void textareaModal.open({ parameter: 'text', itemDataVal: [] })
    await expect.element(field).toBeVisible()
  }
  await openFor(editedAction)
  await field.click()
  await userEvent.keyboard('Dear customer')
  eventBus_default.$emit('store-typed-text')
  // Vue Router resolves a blocked navigation to an `Error` instead of rejecting.
  expect(await router.push('/list')).toBeInstanceOf(Error)
  storeAndReportPageWork()

  await openFor(otherAction)
  await expect.element(field).toHaveTextContent(/^$/)
  // The untouched dialog of the other action doesn't hold the user back, although text for the
  // first action is still stored.
  expect(await router.push('/list')).toBeUndefined()
  await openFor(editedAction)
  await expect.element(field).toHaveTextContent('Dear customer')
})

test('if the session expires, the dialog for text replacements restores saved and unsaved rules', async () => {
  await openFakeRobot({ main: [createNode()] })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  render(ConfigProvider)
  const dialog = page.getByRole('dialog')
  const addButton = dialog.getByRole('button', { name: 'Add replace rule' })
  async function open(): Promise<void> {
    for (const modal of [...getOpenModals()]) modal.remove()
    await expect.element(addButton).not.toBeInTheDocument()
    void emailTextReplaceModal.open({ option: '' })
    await expect.element(addButton).toBeVisible()
  }
  // Leaves the new rule in its editing state. The caller decides whether to click "Save".
  async function addRule(text: string): Promise<void> {
    await addButton.click()
    await dialog.getByRole('textbox').first().click()
    await userEvent.keyboard(text)
  }
  await open()
  await addRule('name')
  await dialog.getByRole('button', { name: 'Save' }).click()
  // This rule stays unsaved on purpose, so the list holds one rule in each state when the text is
  // stored.
  await addRule('town')
  eventBus_default.$emit('store-typed-text')
  storeAndReportPageWork()

  await open()
  // A saved rule is shown as plain text, while the unsaved one must come back inside its text
  // field.
  await expect.element(dialog.getByText('name', { exact: true })).toBeVisible()
  await expect.element(dialog.getByRole('textbox').first()).toHaveTextContent('town')
})
