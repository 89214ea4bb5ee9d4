import { afterAll, beforeAll, expect, test } from 'vitest'
import { parameter, print } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient()))
afterAll(() => client.remove())

test('if the user enables version 1 of a robot again, the next run uses version 1 instead of version 2', async () => {
  const { page, service } = client
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const row = page.getByRole('row').filter({ hasText: 'Greeter' })
  const drawer = page.locator('.ant-drawer-content')
  const chooseFromMenu = async (name: string) => {
    await row.getByRole('button', { name: 'Operate' }).click()
    await page.getByRole('menuitem', { name }).click()
  }

  const robot = await storeRobot(service, 'Greeter', [print('Hello ', parameter('guest'))])
  await robot.addParameter('guest', { varValue: 'nobody' })
  await page.getByPlaceholder('Please enter the name').fill('Greeter')

  await chooseFromMenu('Release')
  await drawer.getByLabel('Application Introduction').fill('Greets a guest')
  const manual = { name: 'manual.txt', mimeType: 'text/plain', buffer: Buffer.from('Read me') }
  await drawer.locator('.ant-upload input').first().setInputFiles(manual)
  await drawer.getByRole('link', { name: 'manual.txt' }).waitFor()
  await button('Publish').click()
  await drawer.waitFor({ state: 'detached' })

  await robot.save([print('Goodbye ', parameter('guest'))])
  await row.getByRole('button', { name: 'Edit' }).click()
  await button('Release').click()
  await drawer.getByLabel('Sync and enable this version').check()
  await button('Publish').click()
  await drawer.waitFor({ state: 'detached' })
  await page.goBack()

  await row.getByRole('cell', { name: 'V2 Version Management' }).getByRole('button').click()
  await drawer.getByRole('listitem').filter({ hasText: 'Version 1' }).getByText('Enable Version').click()
  await button('Confirm').click()
  await page.getByText('Version enabled successfully').waitFor()
  await drawer.getByRole('button', { name: 'Close' }).click()
  await row.getByRole('cell', { name: 'V1 Version Management' }).waitFor()

  await page.getByText('Actuator', { exact: true }).click()
  await row.getByRole('button', { name: 'Configuration parameters' }).click()
  await page.getByRole('textbox', { name: 'guest' }).fill('Ada')
  await button('OK').click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await row.getByRole('button', { name: 'Run' }).click()
  const overview = () =>
    service.post('/api/robot/robot-record/detail/overview', {
      robotId: robot.robotId,
      version: 1,
      deadline: '9999-12-31',
    })
  await expect.poll(overview).toMatchObject([{ num: 1 }, { num: 1 }, {}, {}])
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  await page.getByText('Execution Records').click()
  await page.getByText('Application Records').click()
  await row.getByRole('cell', { name: '1', exact: true }).waitFor()
  await chooseFromMenu('Log Details')
  await drawer.getByText('Hello Ada').waitFor()

  expect(client.errors).toEqual([])
})
