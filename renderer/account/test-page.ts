import { createPinia, setActivePinia } from 'pinia'
import { expect, onTestFinished, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, type Locator } from 'vitest/browser'
import { h, type VNodeChild } from 'vue'
import { installFakeService } from './fake-service'
import { workOwner } from './work-owner'
import { setWorkOwner } from '@/foundation/page/kept-work'
import { getOpenModals } from '@/foundation/page/modals'
import { http_default } from '@/foundation/transport/http'
import { ConfigProvider } from '@/ui'

/**
 * Renders a test page on which modals can open. `answers` contains the responses of the fake service. Returns
 * a function that lists the content of all requests to a path.
 */
export async function showTestPage(
  answers: Record<string, unknown>,
  content: () => VNodeChild = () => 'Page',
) {
  await page.viewport(1280, 750)
  setActivePinia(createPinia())
  installFakeService(answers)
  setWorkOwner(workOwner)
  const requests = vi.spyOn(http_default, 'request')
  onTestFinished(() => {
    requests.mockRestore()
    for (const modal of [...getOpenModals()]) modal.remove()
  })
  render({ render: () => h(ConfigProvider, content) }, { global: { stubs: { transition: false } } })
  return (wanted: string) =>
    requests.mock.calls.filter(([{ path }]) => path === wanted).map(([{ body, query }]) => body ?? query)
}

/**
 * Opens a select field. `inside` is the input element or the placeholder in the field. The click must not be
 * forced: while a dialog is still moving, a forced click would miss the field.
 */
export async function openSelect(inside: Locator): Promise<void> {
  await expect.element(inside).toBeInTheDocument()
  const box = inside.element().closest('.ant-select')
  if (!box) throw new Error('This stands in no select.')
  const id = `select-${crypto.randomUUID()}`
  box.setAttribute('data-testid', id)
  await page.getByTestId(id).click()
}
