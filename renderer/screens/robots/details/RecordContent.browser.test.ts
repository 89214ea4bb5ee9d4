/*
 * Renders the run records of one robot against a fake server that keeps the runs in a variable. A
 * deletion therefore changes both the list and the total that the page requests afterwards.
 */
import { installFakeServer } from '@/account/fake-service'
import { ConfigProvider } from '@/ui'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h } from 'vue'
import RecordContent from './RecordContent.vue'

// The total is computed again for each request: 100 + 3 runs give 103, and 100 + 2 give 102 after
// the deletion. The text 102 can only appear if the page requests the overview again.
test('if the user deletes a run record, the overview shows the new number of runs', async () => {
  let runs = ['a', 'b', 'c'].map((executeId) => ({ executeId, robotId: '1', result: 'robotSuccess' }))
  installFakeServer({
    '/api/robot/robot-record/detail/overview': () => [
      { id: 1, field: 'executeTotal', num: 100 + runs.length },
    ],
    '/api/robot/robot-record/list': () => ({ records: runs, total: runs.length }),
    '/api/robot/robot-record/delete-robot-execute-records': ({ recordIds }: { recordIds: string[] }) => {
      runs = runs.filter(({ executeId }) => !recordIds.includes(executeId))
    },
  })
  await page.viewport(1280, 750)
  setActivePinia(createPinia())
  render({
    render: () => h(ConfigProvider, () => h(RecordContent, { robotId: '1', versions: [] })),
  })
  await expect.element(page.getByText('103')).toBeVisible()
  expect(page.getByText('NaN').query()).toBeNull()
  // The last row belongs to a record, so its checkbox selects one run. The checkbox in the header
  // would select all three.
  await page.getByRole('row').last().getByRole('checkbox').click()
  await page.getByRole('button', { name: 'Batch Delete' }).click()
  await expect.element(page.getByText('102')).toBeVisible()
})
