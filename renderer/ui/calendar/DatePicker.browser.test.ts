import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import DatePicker from './DatePicker.vue'

const stored = '2097-01-01 08:00:00'
const typed = '2098-01-01 08:00:00'

test.each([
  ['a typed moment', typed, typed],
  ['nothing for half of one', '2098-01-0', ''],
  ['nothing for one that is barred', '2099-01-01 08:00:00', ''],
  ['nothing once it is deleted', '', ''],
  ['the former moment after Escape', typed, stored, '{Escape}'],
])('a Confirm without the OK of the calendar saves %s', async (_, text, expected, key = '') => {
  const value = ref(stored)
  const saved: string[] = []
  render(
    defineComponent(() => () => [
      h('button', { onClick: () => saved.push(value.value) }, 'Confirm'),
      h(DatePicker, {
        value: value.value,
        showTime: true,
        disabledDate: (day) => day.year() === 2099,
        'onUpdate:value': (chosen = '') => (value.value = chosen),
      }),
    ]),
  )
  const field = page.getByRole('textbox')
  await field.click()
  await field.fill(text)
  if (key) await userEvent.keyboard(key)
  await page.getByRole('button', { name: 'Confirm' }).click()
  expect(saved).toEqual([expected])
  await expect.element(field).toHaveValue(expected)
})
