/*
 * Checks the click filter with a multiple select, in which the next option moves under the pointer
 * when one is removed. Importing the module is enough to install its listener.
 */
import { Select } from 'ant-design-vue'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h } from 'vue'
import './ignore-second-click-on-remove'

test('a double click on the remove button of a selected option removes only this option', async () => {
  render(() => h(Select, { mode: 'multiple', defaultValue: ['Day 1', 'Day 2', 'Day 3'] }))
  await page.getByTitle('Day 1').getByRole('img', { name: 'close', includeHidden: true }).dblClick()
  await expect.element(page.getByTitle('Day 1')).not.toBeInTheDocument()
  await expect.element(page.getByTitle('Day 2')).toBeVisible()
})

test('a triple click on a remove button removes two options, because only the second click is ignored', async () => {
  render(() => h(Select, { mode: 'multiple', defaultValue: ['Day 1', 'Day 2', 'Day 3'] }))
  // The clicks have the `detail` 1, 2 and 3: the first removes "Day 1", the second is stopped, and
  // the third removes "Day 2".
  await page.getByTitle('Day 1').getByRole('img', { name: 'close', includeHidden: true }).tripleClick()
  await expect.element(page.getByTitle('Day 2')).not.toBeInTheDocument()
  await expect.element(page.getByTitle('Day 3')).toBeVisible()
})
