import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import FilterComp from './FilterComp.vue'

test('the user can select filter options and reset all of them with Clear filter', async () => {
  const options = (...labels: string[]) => labels.map((label) => ({ label, value: label, checked: false }))
  const trigger = { groupName: 'Trigger', multiSelect: true, options: options('Time', 'Mail') }
  const owner = { groupName: 'Owner', multiSelect: false, options: options('Mine', 'Others') }
  const checked = () =>
    [trigger, owner].flatMap((group) => group.options.flatMap(({ label, checked }) => (checked ? label : [])))
  const onFilterChange = vi.fn()
  render(FilterComp, {
    props: { filterGroups: [trigger, owner], reset: true, onFilterChange },
  })

  await userEvent.keyboard('{Tab}{Enter}')
  for (const name of ['Time', 'Mail', 'Time', 'Mine', 'Others', 'Others']) {
    await page.getByText(name).click()
  }
  expect(checked()).toEqual(['Mail', 'Others'])
  await expect.element(page.getByRole('checkbox', { name: 'Mail' })).toBeChecked()

  await page.getByText('Clear filter').click()
  expect(checked()).toEqual([])
  expect(onFilterChange).toHaveBeenLastCalledWith([trigger, owner])
  await expect.element(page.getByText('Clear filter')).not.toBeVisible()
})
