import { createPinia, setActivePinia } from 'pinia'
import { expect, onTestFinished, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, type Locator } from 'vitest/browser'
import { h, type VNodeChild } from 'vue'
import { installFakeServer } from './fake-service'
import { workOwner } from './work-owner'
import { setUnsavedWorkOwner } from '@/foundation/page/stored-unsaved-work'
import { getOpenModals } from '@/foundation/page/modals'
import { http_default } from '@/foundation/transport/http'
import { ConfigProvider } from '@/ui'

/**
 * Renders a page for tests, on which dialogs can open. `answers` contains the responses of the fake server.
 * The returned function lists the data of all requests to a path.
 */
export async function showTestPage(
  answers: Record<string, unknown>,
  content: () => VNodeChild = () => 'Page',
) {
  await page.viewport(1280, 750)
  setActivePinia(createPinia())
  installFakeServer(answers)
  setUnsavedWorkOwner(workOwner)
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
 * Opens a select field in a test. `inside` is any element in the field, such as its placeholder. Don't force
 * the click: while a dialog is still moving, a forced click would miss the field.
 */
export async function openSelect(inside: Locator): Promise<void> {
  await expect.element(inside).toBeInTheDocument()
  const box = inside.element().closest('.ant-select')
  if (!box) throw new Error('This stands in no select.')
  const id = `select-${crypto.randomUUID()}`
  box.setAttribute('data-testid', id)
  await page.getByTestId(id).click()
}
