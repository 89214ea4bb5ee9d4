import { MenuItem } from 'ant-design-vue'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { h } from 'vue'
import ActionMenu from './ActionMenu.vue'

it('follows keys that come before the menu has appeared', async () => {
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
