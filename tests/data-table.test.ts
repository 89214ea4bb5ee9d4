import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { print } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { clickToClose } from './closing-click.ts'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'
import { waitUntil } from './wait-until.ts'

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient()))
afterEach(() => editorOf(client.page).leave())
afterAll(() => client.remove())

const panel = () => client.page.locator('.bottom-panel')
const cells = () => panel().locator('canvas[id^=univer-sheet]')
const findDialog = (): Promise<Page> =>
  waitUntil('the dialog', () => client.pages().find((one) => one.url().endsWith('#box')))

async function openTable(name: string, updates: object[] = []): Promise<string> {
  const { robotId } = await storeRobot(client.service, name, [print('x')])
  await ask(robotId, 'update-cells', { updates })
  await editorOf(client.page).open(robotId)
  await panel().getByRole('tab', { name: 'Data Sheet' }).click()
  await cells().waitFor()
  return robotId
}

async function typeIntoFirstCell(text: string): Promise<void> {
  await cells().click({ position: { x: 80, y: 30 } })
  await client.page.keyboard.type(text)
  await client.page.keyboard.press('Enter')
}

/** Sends a request about the robot's data table to the engine. */
const ask = (robotId: string, command: string, fields?: object) =>
  client.service.post<{ sheets: { data: unknown[][] }[] }>(`/scheduler/datatable/${command}`, {
    project_id: robotId,
    filename: 'data_table',
    ...fields,
  })
const storedRows = async (robotId: string) => (await ask(robotId, 'open')).sheets[0]?.data

test('if a robot has no stored data table yet, the table is created when the user types into a cell', async () => {
  await client.service.steer('/test/variants', { names: 'no-table' })
  const robotId = await openTable('New')
  await typeIntoFirstCell('first')
  await expect.poll(() => storedRows(robotId)).toEqual([['first']])
  await panel().getByRole('button', { name: 'Delete' }).click()
  await client.page.getByRole('menuitem', { name: 'Clear All Data' }).click()
  await expect.poll(() => storedRows(robotId)).toEqual([])
  await typeIntoFirstCell('second')
  await expect.poll(() => storedRows(robotId)).toEqual([['second']])
  await client.service.steer('/test/variants', { names: '' })
})

test('Ctrl+Z restores a deleted cell of the data table without undoing changes in the flow', async () => {
  const robotId = await openTable('Deletion')
  const editor = editorOf(client.page)
  await editor.insertAtom('Wait')
  await typeIntoFirstCell('first')
  await cells().click({ position: { x: 80, y: 30 } })
  await panel().getByRole('button', { name: 'Delete' }).click()
  await client.page.getByRole('menuitem', { name: 'Delete Selected Area' }).click()
  await expect.poll(() => storedRows(robotId)).not.toEqual([['first']])
  await client.page.keyboard.press('Control+z')
  await expect.poll(() => storedRows(robotId)).toEqual([['first']])
  expect(await editor.outline()).toEqual(['Common.print', 'Common.wait'])
})

test("if the exported data table can't be written to the selected path, a dialog shows an error", async () => {
  await openTable('Export', [{ row: 0, col: 0, value: 'a' }])
  const exportTo = async (path: string) => {
    await panel().getByRole('button', { name: 'Export' }).click()
    await client.page.getByRole('menuitem', { name: 'Export CSV' }).click()
    const chooser = await findDialog()
    await chooser.getByRole('textbox', { name: 'Path' }).fill(path)
    await clickToClose(chooser.getByRole('button', { name: 'OK' }))
  }
  await exportTo(client.installed.work)
  const errorDialog = await findDialog()
  await errorDialog.getByText('could not be saved').waitFor()
  await clickToClose(errorDialog.getByRole('button', { name: 'OK' }))
  const file = join(client.installed.work, 'data.csv')
  await exportTo(file)
  await client.page.getByText('Operation successful').waitFor()
  expect(readFileSync(file, 'utf8')).toBe('\ufeffa\r\n')
})

test('if the user copies the text "1.50" into another data table, the text is not converted to a number', async () => {
  const { page } = client
  const chooseInMenu = async (command: string) => {
    await cells().click({ position: { x: 80, y: 30 }, button: 'right' })
    await page.getByText(command, { exact: true }).click()
  }
  await openTable('From', [{ row: 0, col: 0, value: '1.50' }])
  await chooseInMenu('Copy')
  await editorOf(page).leave()
  const robotId = await openTable('To')
  await chooseInMenu('Paste')
  await expect.poll(() => storedRows(robotId)).toEqual([['1.50']])
})
