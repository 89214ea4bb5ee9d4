/*
 * Checks that text typed into the dialog of one row blocks navigation, and that after the typing
 * is handed over and kept it returns for that row only. Two rows in one flow are opened in turn,
 * and a router with in-memory history shows whether the page may be left.
 */
import { useUserStore } from '@/account/user-store'
import { eventBus_default } from '@/foundation/page/event-bus'
import { useOpenedModals } from '@/foundation/page/modals'
import { navigateWith } from '@/foundation/page/navigation'
import { keepUnsaved } from '@/foundation/page/unsaved'
import { ConfigProvider } from '@/ui'
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { nodeOf, openFakeRobot } from '../../project/fake-robot'
import { textareaModal } from './form-modals'

test('a long text holds the screen, and comes back to its own row after the end of the session', async () => {
  const component = { render: () => null }
  const paths = ['/editor', '/list'].map((path) => ({ path, component }))
  const router = createRouter({ history: createMemoryHistory(), routes: paths })
  await router.push('/editor')
  navigateWith(router)
  const [letter, other] = [nodeOf(), nodeOf()]
  const { flow } = await openFakeRobot({ main: [letter, other] })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  render(ConfigProvider)
  const field = page.getByRole('dialog').getByRole('textbox')
  async function openFor({ id }: { id: string }): Promise<void> {
    // The loop runs over a copy, because removing a modal can change the list of opened ones.
    for (const modal of [...useOpenedModals()]) modal.remove()
    await expect.element(field).not.toBeInTheDocument()
    // The row must be selected before the dialog opens, since `useTypedForRow` reads the active
    // row once, during setup, to build its key.
    flow.selectNodes(id)
    void textareaModal.open({ parameter: 'text', itemDataVal: [] })
    await expect.element(field).toBeVisible()
  }
  await openFor(letter)
  await field.click()
  await userEvent.keyboard('Dear customer')
  eventBus_default.$emit('hand-over-typing')
  // A blocked `push` doesn't reject: it resolves to a navigation failure, which is an `Error`. A
  // completed one resolves to `undefined`.
  expect(await router.push('/list')).toBeInstanceOf(Error)
  keepUnsaved()

  await openFor(other)
  await expect.element(field).toHaveTextContent(/^$/)
  expect(await router.push('/list')).toBeUndefined()
  await openFor(letter)
  await expect.element(field).toHaveTextContent('Dear customer')
})
