import { afterAll, beforeAll, expect, test } from 'vitest'
import { node, print } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { clickToClose } from './closing-click.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

let client: SignedInClient

beforeAll(async () => {
  client = await startSignedInClient()
})
afterAll(() => client.remove())

test('if the user closes the main window, a running robot can still ask a question and then succeeds', async () => {
  const { page, service, pages } = client
  const steps = [node('Common.wait', { seconds: 15 }), node('Dialog.input_box'), print('answered')]
  await storeRobot(service, 'Later', steps)
  await page.evaluate(() => (location.hash = '#/designer/projectManagement/projectCreated'))
  await client.reload()
  const row = page.getByRole('row').filter({ hasText: 'Later' })
  await row.hover()
  await row.getByRole('button', { name: 'Run', exact: true }).click()
  await client.subWindow('logwin')
  await page.getByRole('button', { name: 'Close', exact: true }).last().dispatchEvent('click')
  const question = page.getByRole('dialog').filter({ hasText: 'Exit Program' })
  await clickToClose(question.getByRole('button', { name: 'Confirm' }))
  expect(pages().filter((one) => one.url().includes('index.html'))).toEqual([])

  const form = await client.subWindow('userform')
  await form.getByRole('textbox').fill('yes')
  await clickToClose(form.getByRole('button', { name: 'Confirm' }))
  const lastResult = async () => {
    const query = { pageNo: 1, pageSize: 1, robotName: 'Later' }
    const { records } = await service.post<{ records: { result: string }[] }>(
      '/api/robot/robot-record/list',
      query,
    )
    return records[0]?.result
  }
  await expect.poll(lastResult).toBe('robotSuccess')
})
