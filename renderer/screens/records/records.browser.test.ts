import { installFakeServer } from '@/account/fake-service'
import type { RobotExecuteRecord } from '@/api/console/records'
import { ConfigProvider } from '@/ui'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h } from 'vue'
import RecordManagement from './RecordManagement.vue'
import { markExistingVideos } from './recordings'

const run = (id: string, more?: Partial<RobotExecuteRecord>): RobotExecuteRecord & { recordId: string } => ({
  executeId: id,
  recordId: id,
  robotId: '1',
  robotName: `Robot ${id}`,
  startTime: '',
  endTime: '',
  executeTime: 0,
  result: 'robotSuccess',
  ...more,
})

const row = (id: string) =>
  page
    .getByRole('row')
    .filter({ hasText: `Robot ${id}` })
    .last()

async function showRecords(): Promise<void> {
  await page.viewport(1280, 750)
  setActivePinia(createPinia())
  render({ render: () => h(ConfigProvider, () => h(RecordManagement)) })
}

test('markExistingVideos marks only videos that exist on this computer as available', async () => {
  const checkedPaths: string[][] = []
  installFakeServer({
    '/scheduler/video/play': ({ videoPaths }: { videoPaths: string[] }) => {
      checkedPaths.push(videoPaths)
      return { exist: ['a.MP4', 'run.bat'] }
    },
  })
  const child = run('child', { videoLocalPath: 'a.MP4' })
  const records = [
    run('1', { videoLocalPath: 'a.MP4', children: [child] }),
    run('2', { videoLocalPath: 'gone.mp4', videoExist: '0' }),
    run('3', { videoLocalPath: 'run.bat', videoExist: '0' }),
  ]
  await markExistingVideos(records)
  await markExistingVideos([run('4')])
  expect([child, ...records].map(({ videoExist }) => videoExist)).toEqual(['0', '0', '1', '1'])
  expect(checkedPaths).toEqual([['a.MP4', 'gone.mp4']])
})

test("if the user deletes a selected run record, the next batch delete doesn't include this record", async () => {
  let runs = [run('a'), run('b'), run('c', { children: [run('child')] }), run('d')]
  const deleted: string[][] = []
  installFakeServer({
    '/api/robot/task-execute/list': () => ({
      records: [{ taskExecuteId: 't', robotExecuteRecordList: runs }],
      total: 1,
    }),
    '/api/robot/robot-record/list': () => ({ records: runs, total: runs.length }),
    '/api/robot/robot-record/delete-robot-execute-records': ({ recordIds }: { recordIds: string[] }) => {
      deleted.push(recordIds)
      runs = runs.filter(({ executeId }) => !recordIds.includes(executeId))
    },
  })
  await showRecords()
  async function remove(id: string): Promise<void> {
    await row(id).getByRole('button', { name: 'Operate' }).click()
    await page.getByRole('menuitem', { name: 'Delete' }).last().click()
    await expect.element(page.getByText(`Robot ${id}`)).not.toBeInTheDocument()
  }

  await page.getByRole('button', { name: 'Expand' }).click()
  await remove('a')
  await page.getByText('Application Records').click()
  for (const id of ['b', 'd']) await row(id).getByRole('checkbox').click()
  await remove('b')
  await page.getByRole('button', { name: 'Batch Delete' }).click()
  await expect.element(page.getByText('Robot d')).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Batch Delete' }).click()
  await expect.element(page.getByText('Please select at least one record')).toBeVisible()
  expect(deleted).toEqual([['a'], ['b'], ['d']])

  await page.getByRole('button', { name: 'Expand' }).click()
  await expect.element(row('child')).toBeVisible()
})

test('if the user opens another page of the run records, the selection is cleared', async () => {
  const runs = [run('a'), run('b')]
  const deleted: string[][] = []
  installFakeServer({
    '/api/robot/task-execute/list': { records: [], total: 0 },
    '/api/robot/robot-record/list': ({ pageNo }: { pageNo: number }) => ({
      records: runs.slice(pageNo - 1, pageNo),
      total: 16,
    }),
    '/api/robot/robot-record/delete-robot-execute-records': ({ recordIds }: { recordIds: string[] }) => {
      deleted.push(recordIds)
    },
  })
  await showRecords()
  await page.getByText('Application Records').click()
  await row('a').getByRole('checkbox').click()
  await page.getByTitle('2', { exact: true }).click()
  await row('b').getByRole('checkbox').click()
  await page.getByTitle('1', { exact: true }).click()
  await expect.element(row('a').getByRole('checkbox')).not.toBeChecked()
  await page.getByRole('button', { name: 'Batch Delete' }).click()
  await expect.element(page.getByText('Please select at least one record')).toBeVisible()
  expect(deleted).toEqual([])
})

test('a run record can be selected even if the server sends the record id as a number', async () => {
  installFakeServer({
    '/api/robot/task-execute/list': { records: [], total: 0 },
    '/api/robot/robot-record/list': { records: [{ ...run('a'), executeId: 7 }], total: 1 },
  })
  await showRecords()
  await page.getByText('Application Records').click()
  await row('a').getByRole('checkbox').click()
  await expect.element(row('a').getByRole('checkbox')).toBeChecked()
})
