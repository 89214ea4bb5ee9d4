import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h, shallowRef } from 'vue'
import { toPlainText } from '@/automation/dialog-form/runtime-form'
import { createOption } from '@/automation/dialog-form/settings'
import { message } from '@/ui'
import AtomOptions from './AtomOptions.vue'

function show(...texts: string[]) {
  const options = shallowRef(texts.map(createOption))
  render(() =>
    h(AtomOptions, {
      modelValue: options.value,
      'onUpdate:modelValue': (changed) => (options.value = changed),
    }),
  )
  return () => options.value.map(({ value }) => toPlainText(value))
}

const add = () => page.getByRole('button', { name: 'Add item' }).click()

test('a list with a repeated text is neither stored nor added to', async () => {
  const warning = vi.spyOn(message, 'warning').mockImplementation(vi.fn())
  const stored = show('Option 1', 'Option 3')
  await add()
  await expect.poll(stored).toEqual(['Option 1', 'Option 3', 'Option 4'])

  await page.getByRole('textbox').nth(1).fill('Option 1')
  await userEvent.tab()
  await add()
  expect(warning).toHaveBeenCalledWith(expect.stringContaining('Duplicate value: Option 1.'))
  expect(stored()).toEqual(['Option 1', 'Option 3', 'Option 4'])

  await page.getByRole('button', { name: 'Delete' }).first().dblClick()
  await expect.poll(stored).toEqual(['Option 1', 'Option 4'])
})

test('there is always one option', async () => {
  const stored = show()
  await page.getByRole('button', { name: 'Delete' }).click()
  await expect.element(page.getByText('Keep at least one option')).toBeVisible()
  expect(stored()).toEqual(['Option 1'])
})
