import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h } from 'vue'
import OperMenu from './OperMenu.vue'
import type { OperMenuOption } from './row-operations'

const row = { id: 7, editEnable: 0 }

function operation(key: string, more: Partial<OperMenuOption> = {}): OperMenuOption {
  return { key, text: key, icon: h('i'), clickFn: vi.fn(), ...more }
}

it('the menu of a table row runs enabled operations and explains why an operation is disabled', async () => {
  const [edit, copy, log] = [operation('edit'), operation('copy'), operation('log')]
  const video = operation('video', { disableFn: () => true, disableTip: 'There is no recording' })
  const openRow = vi.fn()
  render(
    defineComponent(
      () => () =>
        h(
          'div',
          { onDblclick: openRow },
          h(OperMenu, { row, baseOpts: [edit, copy], moreOpts: [log, video] }),
        ),
    ),
  )

  await expect.element(page.getByRole('button', { name: 'edit' })).toBeDisabled()
  await page.getByRole('button', { name: 'copy' }).dblClick()
  expect(copy.clickFn).toHaveBeenCalledExactlyOnceWith(row)
  expect(openRow).not.toHaveBeenCalled()

  await page.getByRole('button', { name: 'Operate' }).click()
  await page.getByText('video').hover()
  await expect.element(page.getByText('There is no recording')).toBeVisible()
  await page.getByText('video').click()
  expect(video.clickFn).not.toHaveBeenCalled()
  await page.getByText('log').click()
  expect(log.clickFn).toHaveBeenCalledWith(row)
})

it('the user can open the menu of a table row and choose an operation by keyboard', async () => {
  const [edit, copy, log] = [operation('edit'), operation('copy'), operation('log')]
  render(OperMenu, { props: { row, moreOpts: [edit, copy, log] } })
  const more = page.getByRole('button', { name: 'Operate' })

  await userEvent.keyboard('{Tab}{Enter}')
  await expect.element(page.getByRole('menu')).toBeVisible()
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}')
  expect(log.clickFn).toHaveBeenCalledWith(row)
  await expect.element(more).toHaveFocus()

  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('menu')).toBeVisible()
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{Escape}')
  await expect.element(more).toHaveFocus()
  expect(copy.clickFn).not.toHaveBeenCalled()
})
