/*
 * Opens the update dialog through `updaterModal` on a page that contains only the
 * `ConfigProvider`, and checks what the user sees and which store methods the buttons call. The
 * promise of `open` is kept in a variable and awaited after the click that closes the dialog,
 * because it settles only then.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { useAppConfigStore } from '@/app/app-config'
import ConfigProvider from '@/ui/frame/ConfigProvider.vue'
import { updaterModal } from './updater-modal'

beforeEach(async () => {
  await page.viewport(1280, 750)
  setActivePinia(createPinia())
})

/**
 * The test library replaces transitions with stubs by default. With `false`, the real ones run, as
 * they do in the client.
 */
const show = () =>
  render({ render: () => h(ConfigProvider, () => 'Page') }, { global: { stubs: { transition: false } } })
const dialog = () => document.querySelector('.updater-modal')

test('an update is postponed only if the user clicks "Update Later", not by closing the dialog', async () => {
  const store = useAppConfigStore()
  const rejectUpdate = vi.spyOn(store, 'rejectUpdate')
  // The mock replaces the real method, so the click doesn't reach the updater.
  const quitAndInstall = vi.spyOn(store, 'quitAndInstall').mockResolvedValue()
  const ready = { needUpdate: true, latestVersion: '1.3.0', updateNote: 'Faster <b>start</b>' }
  const screen = show()

  const dismissed = updaterModal.open(ready)
  await expect.element(screen.getByText('v1.3.0 New update is ready to install')).toBeVisible()
  // The tags must be visible as characters, which shows that the note is displayed as text and not
  // as HTML.
  await expect.element(screen.getByText('Faster <b>start</b>')).toBeVisible()
  await expect.poll(() => dialog()?.clientWidth).toBe(600)
  await screen.getByRole('button', { name: 'Restart to Upgrade' }).click()
  expect(quitAndInstall).toHaveBeenCalledOnce()
  // The dialog is still open after the click on the restart button, so it can be closed here
  // without postponing the version.
  await screen.getByRole('button', { name: 'Close' }).click()
  await dismissed
  expect(rejectUpdate).not.toHaveBeenCalled()
  // Polls because the element can stay in the page until the closing transition ends.
  await expect.poll(dialog).toBeNull()

  const putOff = updaterModal.open(ready)
  await screen.getByRole('button', { name: 'Update Later' }).click()
  await putOff
  expect(rejectUpdate).toHaveBeenCalledExactlyOnceWith('1.3.0')
})

test('if no update is needed, the dialog says that the client is up to date', async () => {
  const screen = show()
  const answer = updaterModal.open({ needUpdate: false, latestVersion: '1.2.0', updateNote: 'Old' })
  await expect.element(screen.getByText('You are using the latest version')).toBeVisible()
  await expect.element(screen.getByText('v1.2.0', { exact: true })).toBeVisible()
  expect(dialog()?.textContent).not.toContain('Old')
  await screen.getByRole('button', { name: 'OK' }).click()
  await answer
})
