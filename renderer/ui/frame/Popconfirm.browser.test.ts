/*
 * Opens a Popconfirm inside a dialog and closes it by keyboard in three ways. Key guard and tab
 * navigation are switched on for the whole page first, because the test relies on Tab and Enter.
 */
import '@/foundation/page/key-guard'
import { defineModal, getOpenModals } from '@/foundation/page/modals'
import { Button, Modal } from 'ant-design-vue'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { h } from 'vue'
import ConfigProvider from './ConfigProvider.vue'
import { useDialogProps } from './modal-props'
import Popconfirm from './Popconfirm.vue'
import { enableTabNavigation } from '../ant-design-fixes/tab-navigation'

enableTabNavigation()

test('if the user closes a confirmation popup by keyboard, the button that opened the popup gets the focus', async () => {
  render(ConfigProvider)
  const onConfirm = vi.fn()
  const renderPopconfirm = () => h(Popconfirm, { title: 'Sure?', onConfirm }, () => h(Button, () => 'Delete'))
  void defineModal(async () => ({
    default: { setup: () => () => h(Modal, useDialogProps(), renderPopconfirm) },
  })).open()
  const opener = page.getByRole('button', { name: 'Delete' })
  const popup = page.getByRole('tooltip')
  await opener.click()

  // The counts are totals over all rounds. One Tab leads to the button that cancels, two to the
  // one that confirms.
  for (const [keys, confirmations] of [
    ['{Tab}{Escape}', 0],
    ['{Tab}{Enter}', 0],
    ['{Tab}{Tab}{Enter}', 1],
  ] as const) {
    await expect.element(popup).toBeVisible()
    await userEvent.keyboard(keys)
    await expect.element(popup).not.toBeInTheDocument()
    await expect.element(opener).toHaveFocus()
    expect(onConfirm).toHaveBeenCalledTimes(confirmations)
    // The opener has the focus, so Enter opens the popup for the next round.
    await userEvent.keyboard('{Enter}')
  }
  // Escape closed just the popup, not the dialog round it.
  expect(getOpenModals()).toMatchObject([{ visible: true }])
})
