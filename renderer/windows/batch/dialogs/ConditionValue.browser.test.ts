import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import ConditionValue from './ConditionValue.vue'

/** The position of the first condition in the dialog, in the middle of the window. */
const conditionPosition = { style: 'position: absolute; top: 233px; left: 109px; width: 407px' }

async function showPeriod(listeners: object = {}) {
  await page.viewport(580, 480)
  const modelValue: [string, string] = ['2026/01/15 08:00:00', '2026/01/16 08:00:00']
  render(() =>
    h('div', conditionPosition, h(ConditionValue, { logical: 'time_between', modelValue, ...listeners })),
  )
}

test("if the user opens the calendar for a period, the calendar doesn't cover the date field", async () => {
  await showPeriod()
  const end = page.getByPlaceholder('End date')
  await end.hover()
  end.element().focus()
  await userEvent.keyboard('{Enter}')
  const getRect = (selector: string) => document.querySelector(selector)!.getBoundingClientRect()
  await expect.poll(() => document.querySelector('.condition-times .ant-picker-panel-container')).toBeTruthy()
  const field = getRect('.ant-picker-range')
  await expect
    .poll(() => getRect('.condition-times .ant-picker-panel-container'))
    .toSatisfy((calendar: DOMRect) => calendar.top >= 0 && calendar.bottom <= field.top)
  // The line below the active field moves there with a transition.
  await expect
    .poll(() => getRect('.ant-picker-active-bar').left)
    .toBeGreaterThan(field.left + field.width / 3)
})

// This test uses only one field and the keyboard. In a test build, the calendar of Ant Design Vue mistakes
// each click, and each change to the other field, for a click outside the calendar, and closes.
test('a period is stored as two times in the format YYYY/MM/DD HH:mm:ss', async () => {
  const store = vi.fn()
  await showPeriod({ 'onUpdate:modelValue': store })

  const end = page.getByPlaceholder('End date')
  await end.hover()
  end.element().focus()
  await userEvent.keyboard('{Enter}')
  await end.fill('2026-01-20 17:30:00')
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => store.mock.lastCall).toEqual([['2026/01/15 08:00:00', '2026/01/20 17:30:00']])
})
