/*
 * Presses real keys in a browser to check that Escape closes one layer at a time: first an open
 * popup, then the dialog or drawer around it. Each test renders `ConfigProvider`, opens a small
 * modal through `defineTestModal`, and reads the outcome from `getOpenModals()` or from the
 * promise that `open()` returned. The open modals are shared by the whole file, so they are
 * removed after each test.
 */
import { confirm } from '@/foundation/page/global-modal'
import { defineModal, getOpenModals } from '@/foundation/page/modals'
import { AutoComplete, Button, Drawer, MenuItem, Modal, Select } from 'ant-design-vue'
import { afterEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { h, ref, type Component, type VNode } from 'vue'
import DatePicker from '../calendar/DatePicker.vue'
import RangePicker from '../calendar/RangePicker.vue'
import ActionMenu from '../table/ActionMenu.vue'
import ConfigProvider from '../frame/ConfigProvider.vue'
import { useDialogProps, useDrawerProps } from '../frame/modal-props'
import Popconfirm from '../frame/Popconfirm.vue'

const frames: Record<string, Component> = {
  dialog: (_, { slots }) => h(Modal, useDialogProps(), slots),
  drawer: (_, { slots }) => h(Drawer, useDrawerProps(), slots),
}
/**
 * The async function resolves to an object with a `default` component, as a dynamic import of a
 * Vue file would. `content` becomes the default slot, so a ref that it reads, such as `rows`
 * below, updates the open modal.
 */
const defineTestModal = (frame: string, content: () => VNode | VNode[]) =>
  defineModal(async () => ({ default: { setup: () => () => h(frames[frame] ?? 'div', content) } }))

const options = [{ value: 'Mirror' }]
const fields: [name: string, field: () => VNode, popup: string, key?: string][] = [
  ['select list', () => h(Select, { options }), '.ant-select-dropdown'],
  ['autocomplete list', () => h(AutoComplete, { options, style: 'width: 200px' }), '.ant-select-dropdown'],
  ['calendar', () => h(DatePicker), '.ant-picker-dropdown'],
  // In tests, Ant Design Vue treats a click on a date range as a click outside of it, so a key opens the
  // calendar.
  ['calendar for a date range', () => h(RangePicker), '.ant-picker-dropdown', '{ArrowDown}'],
  [
    'menu',
    () =>
      h(ActionMenu, {}, { default: () => h(Button, () => 'More'), entries: () => h(MenuItem, () => 'Copy') }),
    '.ant-dropdown',
  ],
  ['confirmation', () => h(Popconfirm, { title: 'Sure?' }, () => h(Button, () => 'Delete')), '.ant-popover'],
]

// Loop over a copy, so that no modal is skipped if `remove` shortens the list.
afterEach(() => [...getOpenModals()].forEach((modal) => modal.remove()))

// Combines the 6 fields with the 2 frames into 12 cases. Name and frame come first because they
// fill the two `%s` in the title.
test.each(
  fields.flatMap(([name, ...field]) => Object.keys(frames).map((frame) => [name, frame, field] as const)),
)(
  'if a popup of the type "%s" is open in a %s, the first press of Escape closes only the popup',
  async (_, frame, [field, popup, key]) => {
    render(ConfigProvider)
    const result = defineTestModal(frame, () => h('div', { 'data-testid': 'field' }, field())).open()
    const place = page.getByTestId('field')
    await expect.element(place).toBeVisible()
    await userEvent.click(place.element().querySelector('input, button') ?? place)
    if (key) await userEvent.keyboard(key)
    // Search the whole document, because a popup can be outside its field. Check the visibility
    // too, because a closed popup may remain in the document.
    const isOpen = () => [...document.querySelectorAll(popup)].some((element) => element.checkVisibility())
    await expect.poll(isOpen).toBe(true)

    await userEvent.keyboard('{Escape}')
    await expect.poll(isOpen).toBe(false)
    expect(getOpenModals()).toMatchObject([{ visible: true }])
    await userEvent.keyboard('{Escape}')
    // The promise resolves only once the modal is closed, so the test would time out here if the
    // second Escape had no effect.
    expect(await result).toBeUndefined()
  },
)

test.each(Object.keys(frames))(
  "Escape doesn't close a %s that is covered by a dialog, even if the focus is still behind the dialog",
  async (frame) => {
    render(ConfigProvider)
    const above = defineTestModal('dialog', () => h('p', 'Above'))
    void defineTestModal(frame, () => h(Button, { onClick: () => above.open() }, () => 'Open')).open()
    await page.getByRole('button', { name: 'Open' }).click()
    await expect.element(page.getByText('Above')).toBeVisible()
    await userEvent.keyboard('{Escape}')
    // Neither layer closes: `keepEscapeFromDialog` stops the key at the covered frame, and nothing
    // passes it on to the dialog above.
    expect(getOpenModals()).toMatchObject([{ visible: true }, { visible: true }])
  },
)

test.each(Object.keys(frames))(
  'if the element that had the focus was removed, Escape still closes the open %s',
  async (frame) => {
    // Vue Test Utils replaces transitions with stubs by default. `false` keeps the real ones.
    render(ConfigProvider, { global: { stubs: { transition: false } } })
    const rows = ref(['Tax'])
    const remove = async (row: string) => {
      if (await confirm({ title: `Delete ${row}?` })) rows.value = []
    }
    const content = () => rows.value.map((row) => h(Button, { onClick: () => remove(row) }, () => row))
    const closed = defineTestModal(frame, content).open()
    const row = page.getByRole('button', { name: 'Tax' })
    const question = page.getByRole('dialog').filter({ hasText: 'Delete Tax?' })
    // Wait until the drawer has slid in, because an earlier click would miss the row.
    await expect.element(row).toBeInViewport()
    // "Cancel" keeps the row, so the focus can return to it. "OK" removes the row, which leaves no
    // element to return to. The next Escape then starts at the body, the case that
    // `sendEscapeToTopDialog` handles.
    for (const choice of ['Cancel', 'OK']) {
      await row.click()
      await question.getByRole('button', { name: choice }).click()
      await expect.element(question).not.toBeInTheDocument()
      if (choice === 'Cancel') await expect.element(row).toHaveFocus()
    }
    await expect.element(row).not.toBeInTheDocument()
    await userEvent.keyboard('{Escape}')
    expect(await closed).toBeUndefined()
  },
)
