/*
 * Checks in a real browser which part of the editor receives the shortcuts for undo, delete and
 * disabling. `openEditor` leaves the flow as `a b` with one deletion to undo, so the names tell
 * what a key press did: `a b` means that nothing reached the flow, and `a b c` that the deletion
 * was undone.
 */
import { useProcessStore } from '@/automation/project/document/process-store'
import { deleteAtoms } from '@/automation/project/editing/removal'
import { createNode, openFakeRobot } from '@/automation/project/fake-robot'
import { Modal } from '@/ui'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, ref, type VNode } from 'vue'
import BottomPanel from '../bottom-panel/BottomPanel.vue'
import FlowList from '../flow-list/FlowList.vue'
import ToolButton from '../toolbar/ToolButton.vue'
import { commands } from './commands'

const UNDO = '{Control>}z{/Control}'

/** A button that disappears when it is clicked, like the delete button of a list entry. */
const Bin = defineComponent(() => {
  // The button leaves the page on click, so the area must already have been noted on `pointerdown`
  // or `focusin`, while `closest` can still find its ancestors.
  const isThere = ref(true)
  return () => isThere.value && h('button', { onClick: () => (isThere.value = false) }, 'Bin')
})

/** Shows an undo button, a flow from which the row c has just been deleted, and another UI component. */
async function openEditor(other: () => VNode) {
  const nodes = (names: string[]) => names.map((alias) => ({ ...createNode(), alias }))
  const robot = await openFakeRobot({ main: nodes(['a', 'b', 'c']), sub: nodes(['d', 'e']) })
  const process = useProcessStore()
  const undo = commands.filter(({ name }) => name === 'undo')
  // `other` is called during rendering, so a ref that it reads, such as `isOpen`, updates the
  // page. The key creates a new `FlowList` for each flow.
  const shown = () => [
    undo.map((props) => h(ToolButton, props)),
    h('div', { style: 'height: 200px' }, h(FlowList, { key: process.activeProcessId })),
    other(),
  ]
  // Vue Test Utils replaces transitions with stubs by default. The dialog test needs the real
  // ones.
  render(shown, { global: { stubs: { transition: false } } })
  deleteAtoms([robot.flow.nodes[2]?.id ?? ''])
  return { ...robot, names: () => robot.flow.nodes.map(({ alias }) => alias).join(' ') }
}

test("if the user has clicked in the data table, the shortcuts for undo and delete don't change the flow", async () => {
  // The attribute may be empty, because `isUndoHandledOutsideFlow` only tests whether it is there.
  const sheet = { class: 'bottom-panel', 'data-own-history': '' }
  const { names, show } = await openEditor(() => h('div', sheet, h(Bin)))
  await page.getByText('Bin').click()
  await userEvent.keyboard(`${UNDO}{Delete}`)
  expect(names()).toBe('a b')
  // Displaying another flow calls for its shortcuts, but must not take them from the panel in
  // which the user last clicked.
  await show('sub')
  await userEvent.keyboard('{Delete}')
  expect(names()).toBe('d e')
  await show('main')
  await page.getByRole('treeitem').first().click()
  await userEvent.keyboard(UNDO)
  expect(names()).toBe('a b c')
})

test('Ctrl+Z in the bottom panel undoes the last change of the flow, except in the data table', async () => {
  const { names } = await openEditor(() => h(BottomPanel, { height: 251 }))
  await page.getByRole('tab', { name: 'Data Sheet' }).click()
  await userEvent.keyboard(UNDO)
  expect(names()).toBe('a b')
  await page.getByRole('tab', { name: 'Configuration parameters' }).click()
  await page.getByRole('tabpanel').click()
  // The result covers both keys. If Delete had removed a row, the undo would have brought back
  // that row instead of c.
  await userEvent.keyboard(`{Delete}${UNDO}`)
  expect(names()).toBe('a b c')
})

test('in multi-select mode, a shortcut changes only the actions whose checkboxes are ticked', async () => {
  const { flow } = await openEditor(() => h('div'))
  flow.toggleMultiSelect()
  // Counted from 0, so this ticks the box of b, the second of the two remaining rows.
  await page.getByRole('checkbox').nth(1).click()
  const disabled = () => flow.nodes.map((node) => !!node.disabled)
  await userEvent.keyboard('{Control>}b{/Control}')
  expect(disabled()).toEqual([false, true])
  await userEvent.keyboard('{Control>}b{/Control}')
  expect(disabled()).toEqual([false, false])
})

test('while a dialog is open, the keyboard shortcuts of the flow have no effect', async () => {
  const isOpen = ref(true)
  const { names } = await openEditor(() => h(Modal, { open: isOpen.value, footer: null }, () => h(Bin)))
  await page.getByText('Bin').click()
  await userEvent.keyboard(`${UNDO}{Delete}`)
  expect(names()).toBe('a b')
  isOpen.value = false
  // No click in the flow is needed first, because clicks in a dialog don't change the last used
  // area.
  await userEvent.keyboard(UNDO)
  expect(names()).toBe('a b c')
  // The mask is still fading out, which proves that the shortcut already worked during the closing
  // animation.
  expect(document.querySelector('.ant-modal-mask')?.checkVisibility()).toBe(true)
})
