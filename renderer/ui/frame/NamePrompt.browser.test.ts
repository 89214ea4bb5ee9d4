/*
 * Opens the name dialog with a default name that the test delivers by hand and a save function
 * that fails once, then succeeds. So one run covers a blank name, a late default and a second
 * attempt.
 */
import { ReportedError } from '@/foundation/page/failures'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import ConfigProvider from './ConfigProvider.vue'
import { namePrompt } from './name-prompt'

test('if the default name loads late or saving fails, the name dialog keeps the name that the user typed', async () => {
  const screen = render(ConfigProvider)
  let resolveDefaultName: (name: string) => void = () => {}
  const save = vi
    .fn()
    .mockRejectedValueOnce(new ReportedError('The name is taken'))
    .mockResolvedValue(undefined)
  const result = namePrompt.open({
    title: 'New process',
    record: { new: 'process' },
    label: 'Name',
    emptyText: 'Enter a name',
    name: () => new Promise((resolve) => (resolveDefaultName = resolve)),
    save,
  })
  const ok = screen.getByRole('button', { name: 'OK' })
  const field = screen.getByRole('textbox', { name: 'Name' })

  await field.fill(' ')
  await ok.click()
  await expect.element(screen.getByText('Enter a name')).toBeVisible()
  await field.fill(' Invoices ')
  // The default arrives after the user has typed, so it must not replace the field's text.
  resolveDefaultName('Process 1')
  await ok.click()
  // The single call shows that the blank name wasn't sent and that spaces are trimmed, while the
  // field keeps them.
  await expect.poll(() => save.mock.calls).toEqual([['Invoices']])
  await expect.element(field).toHaveValue(' Invoices ')
  await ok.click()
  expect(await result).toBe('Invoices')
})
