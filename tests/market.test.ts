import { afterAll, beforeAll, expect, test } from 'vitest'
import { colleagueAccount } from '../sandbox/engine/samples/demo-account.ts'
import { print } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

const workspace = '东方贸易'

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient({ workspace })))
afterAll(() => client.remove())

test(
  'if a user shares a robot in a team market, a colleague can obtain, run and update the robot',
  { timeout: 180_000 },
  async () => {
    const { page, service } = client
    const button = (name: string) => page.getByRole('button', { name, exact: true })
    const dialog = page.getByRole('dialog')
    const row = page.getByRole('row').filter({ hasText: 'Greeter' })
    const card = page.getByRole('article', { name: 'Greeter' })
    const goTo = (module: string) => page.getByRole('banner').getByText(module, { exact: true }).click()
    const choose = (option: string) => page.locator('.ant-select-item-option', { hasText: option }).click()
    const manageMarket = () =>
      page
        .getByRole('listitem')
        .filter({ hasText: 'Sales' })
        .getByRole('button', { name: 'Manage Market' })
        .click()

    async function confirmWith(name: string): Promise<void> {
      await dialog.getByRole('button', { name, exact: true }).click()
      await dialog.waitFor({ state: 'detached' })
    }
    async function chooseFromMenu(name: string): Promise<void> {
      await row.getByRole('button', { name: 'Operate' }).click()
      await page.getByRole('menuitem', { name }).click()
    }
    async function runAndRead(text: string): Promise<void> {
      await row.getByRole('button', { name: 'Run' }).click()
      await page.getByText(text).waitFor({ timeout: 30_000 })
      await page.getByRole('button', { name: 'Close' }).last().click()
    }

    const robot = await storeRobot(service, 'Greeter', [print('Hello team')])
    await service.post('/api/robot/robot-version/publish', {
      robotId: robot.robotId,
      name: 'Greeter',
      version: 1,
    })

    await goTo('Application Market')
    await button('Create').click()
    await dialog.getByLabel('Name').fill('Sales')
    await confirmWith('OK')
    await manageMarket()
    await page.getByRole('cell', { name: 'demo', exact: true }).waitFor()
    await button('Disband the team').waitFor()
    expect(await button('Leave the team').count()).toBe(0)
    await button('Invite Member').click()
    await dialog.getByRole('combobox').first().click()
    await page.keyboard.type('李明')
    await choose('李明')
    await dialog.getByText('Invite Member').click()
    await confirmWith('Confirm')

    await goTo('Designer')
    await chooseFromMenu('Share')
    await dialog.getByLabel('Share to market').click()
    await choose('Sales')
    await dialog.getByText('Share application').click()
    await confirmWith('OK')
    await row.getByText('Published').waitFor()
    await goTo('Application Market')
    await card.getByRole('button', { name: 'Operate' }).waitFor()

    await client.signIn({ account: colleagueAccount, workspace })
    await goTo('Application Market')
    await button('Notifications').hover()
    await button('Join').click()
    await button('Joined').waitFor()
    await manageMarket()
    await page.getByRole('main').getByText('演示用户').waitFor()
    const actions = page.getByRole('main').getByRole('button')
    expect((await actions.allInnerTexts()).map((text) => text.trim())).toEqual(['Go back', 'Leave the team'])
    await button('Go back').click()
    await card.getByRole('button', { name: 'Get' }).click()
    await dialog.getByRole('checkbox', { name: 'Executor' }).check()
    await confirmWith('OK')
    await card.getByText('Obtained').waitFor()
    expect(await card.getByRole('button', { name: 'Operate' }).count()).toBe(0)
    await goTo('Actuator')
    await runAndRead('Hello team')

    await client.signIn({ workspace })
    await robot.save([print('Hello again')])
    await chooseFromMenu('Release')
    await page.getByLabel('Sync and enable this version').check()
    await button('Publish').click()
    await row.getByRole('cell', { name: 'V2 Version Management' }).waitFor()

    await client.signIn({ account: colleagueAccount, workspace })
    await button('Notifications').hover()
    await page.getByRole('listitem').filter({ hasText: 'Version 2 of [Greeter]' }).getByText('View').click()
    await card.getByText('Update Available').waitFor()
    await goTo('Actuator')
    await row.getByRole('button', { name: 'Update Available' }).click()
    await row.getByRole('cell', { name: 'V2', exact: true }).waitFor()
    await runAndRead('Hello again')

    expect(client.errors).toEqual([])
  },
)
