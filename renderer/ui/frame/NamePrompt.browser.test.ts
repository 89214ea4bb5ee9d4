import { ReportedError } from '@/foundation/page/failures'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import ConfigProvider from './ConfigProvider.vue'
import { namePrompt } from './name-prompt'

test('what the user types outlasts a late proposal and a refusal, and is answered once it is saved', async () => {
  const screen = render(ConfigProvider)
  let propose: (name: string) => void = () => {}
  const save = vi
    .fn()
    .mockRejectedValueOnce(new ReportedError('The name is taken'))
    .mockResolvedValue(undefined)
  const answer = namePrompt.open({
    title: 'New process',
    record: { new: 'process' },
    label: 'Name',
    emptyText: 'Enter a name',
    name: () => new Promise((resolve) => (propose = resolve)),
    save,
  })
  const ok = screen.getByRole('button', { name: 'OK' })
  const field = screen.getByRole('textbox', { name: 'Name' })

  await field.fill(' ')
  await ok.click()
  await expect.element(screen.getByText('Enter a name')).toBeVisible()
  await field.fill(' Invoices ')
  propose('Process 1')
  await ok.click()
  await expect.poll(() => save.mock.calls).toEqual([['Invoices']])
  await expect.element(field).toHaveValue(' Invoices ')
  await ok.click()
  expect(await answer).toBe('Invoices')
})
