/*
 * Drives the download panel only through the store: the test reports progress and errors there,
 * and the panel renders what the store holds. Closing must hide one thing at a time, first the
 * error and then the download behind it.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { useAppConfigStore } from '../app-config'
import ProgressPanel from './ProgressPanel.vue'

test('if the user closes the download panel, the panel stays hidden until the next download', async () => {
  setActivePinia(createPinia())
  const store = useAppConfigStore()
  const report = (percent: number) =>
    store.onUpdaterProgress({ percent, transferred: 0, total: 0, bytesPerSecond: 0, delta: 0 })
  render(ProgressPanel)
  const panel = page.getByRole('status')
  const close = () => panel.getByRole('button', { name: 'Close' }).click()

  report(42.6)
  store.onUpdaterError({ code: 'ECONNRESET', message: 'aborted' })
  await expect.element(panel).toHaveTextContent(/Update failed.*ECONNRESET: aborted/)
  await close()
  // The error didn't clear the stored progress, so closing it reveals the running download again,
  // with 42.6 rounded to 43%.
  await expect.element(panel).toHaveTextContent(/Downloading update.*43%/)
  await close()
  report(50)
  await expect.element(panel).not.toBeInTheDocument()

  // Clearing the progress ends the old download. Without this step, 1% would count as more
  // progress of the download that the user has hidden.
  store.updaterState.progress = undefined
  report(1)
  await expect.element(panel).toHaveTextContent('1%')
})
