import { MenuItem, SubMenu } from 'ant-design-vue'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { userEvent } from 'vitest/browser'
import { h } from 'vue'
import ActionMenu from './ActionMenu.vue'

test('arrow keys and Enter select a menu item even if the user presses them before the menu is visible', async () => {
  const choose = vi.fn()
  const entry = (key: string) => h(MenuItem, { key, onClick: () => choose(key) }, () => key)
  const screen = render(ActionMenu, {
    slots: { default: () => h('button', 'More'), entries: () => ['Copy', 'Rename', 'Delete'].map(entry) },
  })
  const opener = screen.getByRole('button').element()
  opener.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  for (const key of ['ArrowDown', 'ArrowDown', 'Enter']) {
    opener.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  }
  await expect.poll(() => choose.mock.calls).toEqual([['Rename']])
})

test.each([
  ['{Enter}{Enter}', 'Drafts'],
  ['{ArrowRight}{ArrowDown}{Enter}', 'Archive'],
  ['{ArrowRight}{ArrowLeft}{ArrowDown}{Enter}', 'Delete'],
  ['{ArrowDown}{Enter}', 'Delete'],
])('if the title of a sub-menu has the focus, the keys %s select the menu item %s', async (keys, chosen) => {
  const choose = vi.fn()
  const entry = (key: string) =>
    h(MenuItem, { key, disabled: key === 'Inbox', onClick: () => choose(key) }, () => key)
  const entries = () => [
    h(SubMenu, { key: 'move', title: 'Move to' }, () => ['Inbox', 'Drafts', 'Archive'].map(entry)),
    entry('Delete'),
  ]
  const screen = render(ActionMenu, { slots: { default: () => h('button', 'More'), entries } })
  await screen.getByRole('button').click()
  await userEvent.keyboard(`{ArrowDown}${keys}`)
  await expect.poll(() => choose.mock.calls).toEqual([[chosen]])
  await expect.element(screen.getByRole('button')).toHaveFocus()
})
