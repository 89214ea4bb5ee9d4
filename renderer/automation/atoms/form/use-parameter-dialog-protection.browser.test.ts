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

test('a long text holds the screen, and comes back to its own row after the end of the session', async () => {
  const component = { render: () => null }
  const paths = ['/editor', '/list'].map((path) => ({ path, component }))
  const router = createRouter({ history: createMemoryHistory(), routes: paths })
  await router.push('/editor')
  setRouter(router)
  const [letter, other] = [createNode(), createNode()]
  const { flow } = await openFakeRobot({ main: [letter, other] })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  render(ConfigProvider)
  const field = page.getByRole('dialog').getByRole('textbox')
  async function openFor({ id }: { id: string }): Promise<void> {
    for (const modal of [...getOpenModals()]) modal.remove()
    await expect.element(field).not.toBeInTheDocument()
    flow.selectNodes(id)
    void textareaModal.open({ parameter: 'text', itemDataVal: [] })
    await expect.element(field).toBeVisible()
  }
  await openFor(letter)
  await field.click()
  await userEvent.keyboard('Dear customer')
  eventBus_default.$emit('store-typed-text')
  expect(await router.push('/list')).toBeInstanceOf(Error)
  storeAndReportPageWork()

  await openFor(other)
  await expect.element(field).toHaveTextContent(/^$/)
  expect(await router.push('/list')).toBeUndefined()
  await openFor(letter)
  await expect.element(field).toHaveTextContent('Dear customer')
})

test('the rules of a mail come back with the one that is still being typed', async () => {
  await openFakeRobot({ main: [createNode()] })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  render(ConfigProvider)
  const dialog = page.getByRole('dialog')
  const add = dialog.getByRole('button', { name: 'Add replace rule' })
  async function open(): Promise<void> {
    for (const modal of [...getOpenModals()]) modal.remove()
    await expect.element(add).not.toBeInTheDocument()
    void emailTextReplaceModal.open({ option: '' })
    await expect.element(add).toBeVisible()
  }
  async function addRule(text: string): Promise<void> {
    await add.click()
    await dialog.getByRole('textbox').first().click()
    await userEvent.keyboard(text)
  }
  await open()
  await addRule('name')
  await dialog.getByRole('button', { name: 'Save' }).click()
  await addRule('town')
  eventBus_default.$emit('store-typed-text')
  storeAndReportPageWork()

  await open()
  await expect.element(dialog.getByText('name', { exact: true })).toBeVisible()
  await expect.element(dialog.getByRole('textbox').first()).toHaveTextContent('town')
})
