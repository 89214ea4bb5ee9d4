/*
 * Tests how a dialog and a drawer behave while a request is running. `send` returns the promise of
 * the current `response`, so a test decides when the request ends and whether it succeeds. Enter
 * in NameField starts the request, and the modal stays busy until the promise is settled.
 */
import { createDeferred } from '@/foundation/helpers/promises'
import { defineModal, getOpenModals } from '@/foundation/page/modals'
import { Drawer } from 'ant-design-vue'
import { afterEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { userEvent } from 'vitest/browser'
import { h, type FunctionalComponent } from 'vue'
import ConfigProvider from './ConfigProvider.vue'
import { useDrawerProps, useModalRequest } from './modal-props'
import SendingDialog from './SendingDialog.vue'

/**
 * `send` reads this variable when it is called, so a test has to assign a new deferred before it
 * submits. A settled one would end the request at once.
 */
let response = createDeferred<string | false>()
const send = vi.fn(() => response.promise)

const NameField: FunctionalComponent<{ submit: () => void }> = ({ submit }) =>
  h('input', { 'aria-label': 'Name', onKeydown: ({ key }: KeyboardEvent) => key === 'Enter' && submit() })

const dialog = defineModal<void, string>(async () => ({
  default: () => h(SendingDialog, { record: '7', send }, { default: NameField }),
}))
const drawer = defineModal<void, string>(async () => ({
  default: {
    setup() {
      const binding = useDrawerProps()
      const { whileBusy } = useModalRequest('7')
      return () => h(Drawer, binding, () => h(NameField, { submit: () => void whileBusy(send) }))
    },
  },
}))

/** A drawer that opens a dialog while it is sending, and waits for the dialog's result. */
const drawerWithDialog = defineModal<void, string>(async () => ({
  default: {
    setup() {
      const binding = useDrawerProps()
      const { whileBusy } = useModalRequest('8')
      return () =>
        h(Drawer, binding, () => h(NameField, { submit: () => void whileBusy(() => dialog.open()) }))
    },
  },
}))

// Loop over a copy, so that it doesn't matter whether `remove` changes the list.
afterEach(() => [...getOpenModals()].forEach((modal) => modal.remove()))

test('if the user clicks Close while a dialog is sending a request, the dialog ignores the click', async () => {
  const screen = render(ConfigProvider)
  response = createDeferred()
  const opened = dialog.open()

  await screen.getByRole('button', { name: 'OK' }).click()
  // Dispatch the event directly, because a simulated mouse click could wait until the button can
  // be clicked.
  screen.getByRole('button', { name: 'Close' }).element().dispatchEvent(new MouseEvent('click'))
  response.resolve('saved')
  expect(await opened).toBe('saved')
  expect(send).toHaveBeenCalledOnce()
})

// Each entry is a pair of name and modal, and the name fills the `%s` in the title.
test.each(Object.entries({ dialog, drawer }))(
  'the text field in a %s is locked during a request, and can be edited again if the request fails',
  async (_kind, modal) => {
    const screen = render(ConfigProvider)
    response = createDeferred()
    void modal.open()
    const field = screen.getByRole('textbox', { name: 'Name' })
    await field.fill('Order')
    const input = field.element()

    await userEvent.keyboard('{Enter}')
    await expect.element(field).not.toHaveFocus()
    // These keys are typed during the request and must be lost: the value stays `Order`.
    await userEvent.keyboard('late')
    expect(input).toHaveValue('Order')
    // The dialog must keep the focus. Otherwise, keys would reach the page below.
    expect(document.activeElement).not.toBe(document.body)

    // The result `false` means that the request failed, so the modal stays open and unlocks its
    // field.
    response.resolve(false)
    await expect.element(field).toHaveFocus()
    // The `s` lands behind `Order`, which also shows that the cursor is still at the end.
    await userEvent.keyboard('s')
    await expect.element(field).toHaveValue('Orders')
  },
)

test('if a dialog that was opened from a text field closes, the text field gets the focus back', async () => {
  const screen = render(ConfigProvider, { global: { stubs: { transition: false } } })
  void drawerWithDialog.open()
  const field = screen.getByRole('textbox', { name: 'Name' })
  // Wait until the drawer has slid in, because an earlier click would miss the field.
  await expect.element(field).toBeInViewport()
  await field.click()
  // Enter opens the dialog as the drawer's request, so the drawer is locked until Cancel ends it.
  await userEvent.keyboard('{Enter}')
  await screen.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(screen.getByRole('button', { name: 'Cancel' })).not.toBeInTheDocument()
  await expect.element(field).toHaveFocus()
})
