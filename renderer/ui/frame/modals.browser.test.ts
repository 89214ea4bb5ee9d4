/* eslint-disable vue/one-component-per-file -- the tests open several modals */
import { confirm, GlobalModal } from '@/foundation/page/global-modal'
import { defineModal, useModal, getOpenModals } from '@/foundation/page/modals'
import { Drawer, Modal } from 'ant-design-vue'
import { afterEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, nextTick, onMounted, onUnmounted, useTemplateRef } from 'vue'
import ConfigProvider from './ConfigProvider.vue'
import { useDialogProps, useDrawerProps } from './modal-props'

/**
 * Nothing in these tests resets this count, so the test that expects exactly one call counts on
 * being the first to open a TestDrawer.
 */
const drawerUnmounted = vi.fn()

const TestDrawer = defineComponent({
  props: { robot: String },
  emits: ['saved'],
  setup(props, { emit }) {
    const modal = useModal<string>()
    const binding = useDrawerProps()
    onUnmounted(drawerUnmounted)
    // `saved` reaches the `onSaved` function that was passed to `open`, and `close('answer')`
    // settles the promise that `open` returned.
    const save = () => {
      emit('saved', props.robot)
      modal.close('answer')
    }
    return () => h(Drawer, binding, () => h('button', { onClick: save }, `Save ${props.robot}`))
  },
})
const TestDialog = defineComponent({
  props: { question: String },
  setup(props) {
    const binding = useDialogProps()
    const field = useTemplateRef<HTMLElement>('field')
    // Focus the first field, as many dialogs do.
    onMounted(async () => {
      await nextTick()
      field.value?.focus()
    })
    return () => h(Modal, binding, () => [props.question, h('input', { ref: 'field' })])
  },
})

const testDrawer = defineModal<{ robot: string; onSaved?: (name: string) => void }, string>(async () => ({
  default: TestDrawer,
}))
const testDialog = defineModal<{ question: string }>(async () => ({ default: TestDialog }))

/** Use real closing transitions, because a modal is removed when its transition ends. */
const page = { slots: { default: () => h('button', 'Page') }, global: { stubs: { transition: false } } }

// Remove what a test left open, so that the next one starts with an empty list. The loop runs over
// a copy, in case `remove` changes the list.
afterEach(() => [...getOpenModals()].forEach((modal) => modal.remove()))

test('if a dialog opens above a drawer, both return their results when the user closes them', async () => {
  const screen = render(ConfigProvider, page)
  const opener = screen.getByRole('button', { name: 'Page' })
  opener.element().focus()
  const onSaved = vi.fn()
  const drawer = testDrawer.open({ robot: 'Invoices', onSaved })
  const save = screen.getByRole('button', { name: 'Save Invoices' })
  await expect.element(save).toBeVisible()
  // Opening the drawer again for the same robot returns the promise of the open one instead of
  // adding a second drawer.
  expect(testDrawer.open({ robot: 'Invoices', onSaved })).toBe(drawer)

  const dialog = testDialog.open({ question: 'Really?' })
  const question = screen.getByText('Really?')
  await expect.element(question).toBeVisible()
  // Wait until the question is the topmost element at its own position, 2 pixels inside its
  // corner. Until then, something else could take the click.
  await vi.waitFor(() => {
    const { x, y } = question.element().getBoundingClientRect()
    expect(document.elementFromPoint(x + 2, y + 2)).toBe(question.element())
  })

  await screen.getByRole('button', { name: 'Cancel' }).click()
  // Cancel closes the dialog without an answer, so its promise resolves to undefined.
  expect(await dialog).toBeUndefined()
  await expect.element(question).not.toBeInTheDocument()

  // Count how often the drawer was unmounted as soon as it returns its result. After `click()`, it may be too
  // late, because the drawer may already be unmounted.
  const unmountsAtAnswer = drawer.then(() => drawerUnmounted.mock.calls.length)
  await save.click()
  expect(await drawer).toBe('answer')
  expect(onSaved).toHaveBeenCalledExactlyOnceWith('Invoices')
  // The caller gets the answer while the drawer is still mounted. The drawer is unmounted later,
  // after its closing animation.
  expect(await unmountsAtAnswer).toBe(0)
  await vi.waitFor(() => expect(drawerUnmounted).toHaveBeenCalledOnce())
  // Dialog and drawer are both gone, so the focus is back where it was before the first of them
  // opened.
  await expect.element(opener).toHaveFocus()
})

test('if a second confirmation dialog opens above the first, the OK button of the second has the focus', async () => {
  const screen = render(ConfigProvider, page)
  const first = confirm({ title: 'Delete?', okText: 'Delete' })
  await expect.element(screen.getByRole('button', { name: 'Delete' })).toHaveFocus()
  const second = confirm({ title: 'Quit?', okText: 'Quit' })
  await expect.element(screen.getByRole('button', { name: 'Quit' })).toHaveFocus()
  // A dialog takes the focus when it has faded in, so the first one could still take it from the
  // second. Wait until no dialog is fading in, then check the focus again.
  await expect.poll(() => document.querySelector('.ant-modal[class*="-enter"]')).toBeNull()
  await expect.element(screen.getByRole('button', { name: 'Quit' })).toHaveFocus()
  await screen.getByRole('button', { name: 'Quit' }).click()
  expect(await second).toBe(true)
  await screen.getByRole('button', { name: 'Delete' }).click()
  expect(await first).toBe(true)

  // `destroyAll` must also close a message that nobody has answered.
  GlobalModal.info({ title: 'Done' })
  await expect.element(screen.getByText('Done')).toBeVisible()
  GlobalModal.destroyAll()
  await expect.element(screen.getByText('Done')).not.toBeInTheDocument()
})

test('a dialog that was closed by a call of close() can be opened again with a different text', async () => {
  const screen = render(ConfigProvider, page)
  const first = testDialog.open({ question: 'First?' })
  await expect.element(screen.getByText('First?')).toBeVisible()
  // `close` is called on the definition and without a result, so the waiting caller gets
  // undefined.
  testDialog.close()
  expect(await first).toBeUndefined()

  // Open again without waiting for the closing animation. The first dialog must neither block the
  // second nor stay in the page.
  void testDialog.open({ question: 'Second?' })
  await expect.element(screen.getByText('Second?')).toBeVisible()
  await expect.element(screen.getByText('First?')).not.toBeInTheDocument()
  testDialog.close()
})

test('when a dialog closes, the button that had the focus before the dialog opened gets the focus back', async () => {
  const screen = render(ConfigProvider, page)
  const opener = screen.getByRole('button', { name: 'Page' })
  opener.element().focus()
  const answer = testDialog.open({ question: 'Name?' })
  // The dialog has moved the focus into its own field, so the check at the end can't succeed just
  // because the focus never left the button.
  await expect.element(screen.getByRole('textbox')).toHaveFocus()
  testDialog.close()
  await answer
  await expect.element(opener).toHaveFocus()
})

// Different robots give separate drawers with separate promises, unlike a second call with the
// same robot.
test('if the same drawer is opened for two robots, each call of open() returns its own result', async () => {
  const screen = render(ConfigProvider, page)
  const invoices = testDrawer.open({ robot: 'Invoices' })
  const orders = testDrawer.open({ robot: 'Orders' })
  const save = screen.getByRole('button', { name: 'Save Orders' })
  // Wait until the drawer has slid in, because an earlier click would miss the button.
  await expect.element(save).toBeInViewport()
  await save.click()
  expect(await orders).toBe('answer')
  // Saving `Orders` must leave the drawer for `Invoices` open, and its promise pending.
  await expect.element(screen.getByRole('button', { name: 'Save Invoices' })).toBeVisible()
  // Only `Invoices` is still waiting for a result, so this call settles its promise with
  // undefined.
  testDrawer.close()
  expect(await invoices).toBeUndefined()
})

test('if a dialog is closed in the same tick in which it was opened, no open dialog remains', async () => {
  render(ConfigProvider, page)
  const answer = testDialog.open({ question: 'Never?' })
  // Both calls run before Vue can display anything, so `close` must also stop a dialog that isn't
  // in the page yet.
  testDialog.close()
  expect(await answer).toBeUndefined()
  await expect.poll(getOpenModals).toEqual([])
})

test("if the script of a dialog can't be loaded, the user is asked whether to reload the page", async () => {
  // Swallow one expected error message. Further errors still reach the console.
  vi.spyOn(console, 'error').mockReturnValueOnce()
  const screen = render(ConfigProvider, page)
  // The loader fails, but `open` doesn't reject: the caller gets undefined, as if the user had
  // cancelled.
  expect(await defineModal(() => Promise.reject(new TypeError('Failed to fetch'))).open()).toBeUndefined()
  await expect.element(screen.getByRole('dialog')).toHaveTextContent('Reload the page?')
  // The question about reloading is visible, yet the list is empty: neither the question nor the
  // dialog that failed to load counts as an open modal.
  expect(getOpenModals()).toEqual([])
})
