import { defineModal } from '@/foundation/page/modals'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import ConfigProvider from './ConfigProvider.vue'

const sendingModal = defineModal<{ send: () => Promise<string> }, string>(() => import('./SendingDialog.vue'))

test('stays until what it has sent is answered, so that its opener learns of it', async () => {
  const screen = render(ConfigProvider)
  let answer: (text: string) => void = () => {}
  const send = vi.fn(() => new Promise<string>((resolve) => (answer = resolve)))
  const opened = sendingModal.open({ send })

  await screen.getByRole('button', { name: 'OK' }).click()
  await screen.getByRole('button', { name: 'Close' }).click()
  answer('saved')
  expect(await opened).toBe('saved')
  expect(send).toHaveBeenCalledOnce()
})
