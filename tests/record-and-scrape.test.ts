import { afterAll, beforeAll, expect, test } from 'vitest'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { clickToClose } from './closing-click.ts'
import { editorOf } from './editor-page.ts'
import { pickerUser } from './picker-user.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

let client: SignedInClient
let editor: ReturnType<typeof editorOf>
let user: Awaited<ReturnType<typeof pickerUser>>

beforeAll(async () => {
  client = await startSignedInClient()
  editor = editorOf(client.page)
  user = await pickerUser(client.service)
})
afterAll(() => client.remove())

async function recordTypingAndClick(): Promise<void> {
  await editor.tool('Smart recording').click()
  const [recorder, menu] = await Promise.all([client.subWindow('record'), client.subWindow('recordmenu')])
  const button = menu.getByRole('button', { name: 'Choose an action' })
  await button.waitFor()
  const getMenuPosition = () => menu.evaluate(() => [screenX, screenY])

  async function openMenuAt(selector: string): Promise<void> {
    const before = await getMenuPosition()
    await user.pointAt(selector)
    // Wait until the menu is displayed at the element. If the test opened the menu before that, the menu
    // would close again while it moves.
    await expect.poll(getMenuPosition).not.toEqual(before)
    // The menu must not take the keyboard focus, because the user may be typing into the web page.
    expect(await menu.evaluate(() => window.desktopBridge?.ipc.invoke('window-is-focused'))).toBe(false)
    await button.hover()
    // Before the window has grown, the menu is outside of it. A click there would scroll the page.
    await expect.poll(() => menu.evaluate(() => innerWidth)).toBeGreaterThan(100)
  }

  await user.press('F4')
  await recorder.getByRole('button', { name: 'Pause recording' }).waitFor()
  await openMenuAt('#name')
  await menu.getByRole('menuitem', { name: 'Type' }).click()
  await recorder.getByRole('listitem').filter({ hasText: 'Type' }).waitFor()
  await openMenuAt('#send')
  await menu.locator('.ant-dropdown-menu-submenu').filter({ hasText: 'Click' }).hover()
  await menu.locator('.ant-dropdown-menu-sub').getByText('Click', { exact: true }).click()
  await recorder.getByRole('listitem').filter({ hasText: 'Click' }).waitFor()

  await Promise.all([
    menu.waitForEvent('close'),
    clickToClose(recorder.getByRole('button', { name: 'Done' })),
  ])
}

async function scrapeLargeOrders(): Promise<void> {
  await editor.tool('Data scraping').click()
  const batch = await client.subWindow('batch')
  const press = (name: string) => batch.getByRole('button', { name, exact: true }).click()
  await user.pick('#orders td')
  await press('Entire Table')
  await batch.getByText('6 Row, 4 Column').waitFor()

  await press('Menu of 金额')
  await batch.getByRole('menuitem', { name: 'Table Filtering' }).click()
  await press('Add condition')
  await batch.getByTitle('Equal', { exact: true }).click()
  await batch.getByTitle('Greater Than or Equal To').click()
  await batch.getByPlaceholder('Please enter a condition').fill('1000')
  await press('OK')
  await batch.getByText('3 Row, 4 Column').waitFor()
  await clickToClose(batch.getByRole('button', { name: 'Save', exact: true }))
}

test('a robot runs recorded actions in a web form, and scrapes only table rows that match a filter', async () => {
  const { page, service } = client
  const { robotId } = await storeRobot(service, 'Orders')
  await editor.open(robotId, 'Orders')

  await recordTypingAndClick()
  const recorded = ['Code.Group', '  BrowserElement.input', '  BrowserElement.click', 'Code.GroupEnd']
  await expect.poll(editor.outline).toEqual(recorded)
  await editor.openRow(1)
  await page.locator('[data-parameter=fill_input]').getByRole('textbox').fill('Li Lei')

  await editor.rows.last().click({ position: { x: 110, y: 16 } })
  await scrapeLargeOrders()
  await editor.rows.last().getByText('DataSheet1').waitFor()
  expect(await user.page.locator('#sent').innerText()).not.toContain('Sent')

  await editor.tool('Run').click()
  await user.page.locator('#sent').getByText('Sent: Li Lei').waitFor()
  const orders = async () => {
    const { sheets } = await service.post<{ sheets: { data: unknown[][] }[] }>('/scheduler/datatable/open', {
      project_id: robotId,
      filename: 'data_table',
    })
    return sheets[0]?.data.map(([order]) => order)
  }
  await expect.poll(orders).toEqual(['订单号', 'A-1001', 'A-1003', 'A-1005'])
  expect(client.errors).toEqual([])
})
