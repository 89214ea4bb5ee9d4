/*
 * Tests the editor for a list of options together with a parent that stores each change it emits.
 * The texts in the fields and the stored texts can therefore differ, and the tests compare both:
 * an invalid edit stays in its field but must not reach the parent.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h, shallowRef } from 'vue'
import { toPlainText } from '@/automation/dialog-form/runtime-form'
import { createOption } from '@/automation/dialog-form/settings'
import { message } from '@/ui'
import AtomOptions from './AtomOptions.vue'

function renderOptions(...texts: string[]) {
  const options = shallowRef(texts.map(createOption))
  render(() =>
    h(AtomOptions, {
      modelValue: options.value,
      'onUpdate:modelValue': (changed) => (options.value = changed),
    }),
  )
  // Returns a function, so that each call reads the options stored at that moment.
  return () => options.value.map(({ value }) => toPlainText(value))
}

const clickAddItem = () => page.getByRole('button', { name: 'Add item' }).click()

test('if two options have the same text, the list of options shows a warning and saves no change', async () => {
  const warning = vi.spyOn(message, 'warning').mockImplementation(vi.fn())
  const getStoredTexts = renderOptions('Option 1', 'Option 3')
  // With two rows, the numbering starts at 3. "Option 3" is taken, so the new row becomes "Option
  // 4".
  await clickAddItem()
  await expect.poll(getStoredTexts).toEqual(['Option 1', 'Option 3', 'Option 4'])

  await page.getByRole('textbox').nth(1).fill('Option 1')
  await userEvent.tab()
  await clickAddItem()
  expect(warning).toHaveBeenCalledWith(expect.stringContaining('Duplicate value: Option 1.'))
  expect(getStoredTexts()).toEqual(['Option 1', 'Option 3', 'Option 4'])

  // The second click of a double click must not delete another row: three rows become two, not
  // one.
  await page.getByRole('button', { name: 'Delete' }).first().dblClick()
  await expect.poll(getStoredTexts).toEqual(['Option 1', 'Option 4'])
})

test('if the user deletes the only option, the list keeps this option and shows a message', async () => {
  // The stored list starts empty here. "Option 1" comes from the control itself.
  const getStoredTexts = renderOptions()
  await page.getByRole('button', { name: 'Delete' }).click()
  await expect.element(page.getByText('Keep at least one option')).toBeVisible()
  expect(getStoredTexts()).toEqual(['Option 1'])
})
