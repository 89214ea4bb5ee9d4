import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import ConditionValue from './ConditionValue.vue'

// One field, by keys: in a test build the kit's calendar takes every click and every change of field for
// one outside it, and gives up.
test('a period is stored as two times in the form that the engine reads', async () => {
  await page.viewport(580, 480)
  const store = vi.fn()
  const modelValue: [string, string] = ['2026/01/15 08:00:00', '2026/01/16 08:00:00']
  render(ConditionValue, { props: { logical: 'time_between', modelValue, 'onUpdate:modelValue': store } })

  const end = page.getByPlaceholder('End date')
  await end.hover()
  end.element().focus()
  await userEvent.keyboard('{Enter}')
  await end.fill('2026-01-20 17:30:00')
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => store.mock.lastCall).toEqual([['2026/01/15 08:00:00', '2026/01/20 17:30:00']])
})
