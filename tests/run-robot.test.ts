import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { node, print, variable } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { clickToClose } from './closing-click.ts'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

let client: SignedInClient
let editor: ReturnType<typeof editorOf>

beforeAll(async () => {
  client = await startSignedInClient()
  editor = editorOf(client.page)
})
afterEach(async () => {
  await editor.leave()
  expect(client.errors.splice(0)).toEqual([])
})
afterAll(() => client.remove())

const panel = () => client.page.locator('.bottom-panel')
const gridRow = (text: string | RegExp) => panel().getByRole('row').filter({ hasText: text })
const waitForText = (text: string) => client.page.getByText(text).last().waitFor()
const isMinimized = () => client.page.evaluate(() => window.desktopBridge?.ipc.invoke('window-is-minimized'))

/**
 * Types a text into a parameter of the open form. If `variable` is given, adds this variable after the text.
 */
async function enter(parameter: string, text: string, variable?: string): Promise<void> {
  const field = client.page.locator(`[data-parameter=${parameter}]`)
  await field.getByRole('textbox').click()
  await client.page.keyboard.press('Control+a')
  await client.page.keyboard.press('Backspace')
  await client.page.keyboard.type(text)
  if (!variable) return
  await field.getByRole('button', { name: 'Select variable' }).click()
  const choice = client.page.getByRole('button', { name: new RegExp(`^${variable}\\b`) })
  await choice.click()
  await client.page.keyboard.press('Escape')
  await choice.waitFor({ state: 'hidden' })
}

async function answer(text: string): Promise<void> {
  const form = await client.subWindow('userform')
  await form.getByRole('textbox').fill(text)
  await clickToClose(form.getByRole('button', { name: 'Confirm' }))
}

test('the user can build a robot in the editor, run the robot and debug its actions step by step', async () => {
  const { page, service } = client
  const robot = await storeRobot(service, 'Counting')
  const greeting = [node('Data.set_variable', { value: 'hello', variable: 'word' }), print('greeted')]
  await robot.addProcess('Greeting', greeting)
  await editor.open(robot.robotId, 'Counting')

  await editor.insertAtom('Ask for text')
  await enter('answer', 'count')
  await editor.insertAtom('Count loop')
  await enter('end', '', 'count')
  await enter('index', 'turn')
  await editor.insertAtom('Write cell', 1)
  await enter('row', '', 'turn')
  await enter('value', 'No. ', 'turn')
  await editor.insertAtom('Run sub-process')
  await editor.rows.last().getByRole('button', { expanded: false }).click()
  await page.getByRole('menuitem', { name: 'Greeting' }).click()
  await editor.insertAtom('Write to log')
  await enter('message', 'counted to ', 'count')

  await editor.tool('Run').click()
  await (await client.subWindow('logwin')).getByRole('log').getByText('Ask for text').waitFor()
  await expect.poll(isMinimized).toBe(true)
  await answer('3')
  await expect.poll(() => panel().innerText()).toContain('The run has finished')
  await editor.tool('Run').waitFor()
  await expect.poll(isMinimized).toBe(false)
  await expect.poll(() => client.pages().filter((one) => one.url().includes('logwin'))).toEqual([])

  await editor.rows.first().click({ position: { x: 20, y: 12 } })
  await gridRow('counted to 3').click()
  await editor.rows.filter({ hasText: 'counted to' }).and(page.locator('[aria-selected=true]')).waitFor()

  // The cells of the data table are drawn on a canvas, where a test can't read them. So export the table and
  // read the exported text.
  await panel().getByRole('tab', { name: 'Data Sheet' }).click()
  await page.evaluate(() => {
    window.UtilsManager!.saveFile = async (_name, text) => (
      sessionStorage.setItem('export', String(text)),
      true
    )
  })
  await panel().getByRole('button', { name: 'Export' }).click()
  await page.getByRole('menuitem', { name: 'Export CSV' }).click()
  await waitForText('Operation successful')
  // The exported text begins with a byte order mark, so that spreadsheet programs display Chinese characters
  // correctly.
  expect(await page.evaluate(() => sessionStorage.getItem('export'))).toBe(
    '\ufeffNo. 1\r\nNo. 2\r\nNo. 3\r\n',
  )

  const call = editor.rows.filter({ hasText: 'Greeting' })
  const waitForPauseAt = (text: string) =>
    page.locator('.flow-row.debugging').filter({ hasText: text }).waitFor()
  await call.hover()
  await call.getByTitle('Add breakpoint').click()
  await editor.tool('Debugging').click()
  await answer('2')
  await waitForPauseAt('Greeting')
  await gridRow(/turn\s*2/).waitFor()
  await editor.tool('Debugging next').click()
  await waitForPauseAt('hello')
  await editor.tool('Debugging next').click()
  await gridRow(/word\s*hello/).waitFor()
  await editor.tool('Debugging continues').click()
  await gridRow('counted to 2').waitFor()
  await editor.tool('Run').waitFor()
})

test('if an action fails outside of a Try block, the run fails and the editor marks the action', async () => {
  const raise = (message: string) => node('Common.raise', { message })
  const guarded = [
    node('Code.Try'),
    raise('caught'),
    node('Code.Catch'),
    print('went on'),
    node('Code.TryEnd'),
  ]
  const robot = await storeRobot(client.service, 'Failing', [...guarded, raise('broken')])
  await editor.open(robot.robotId)
  const marked = client.page.locator('.flow-row.failed')

  await editor.tool('Run').click()
  await waitForText('Execution failed')
  await expect.poll(() => marked.allInnerTexts()).toEqual([expect.stringContaining('broken')])

  await marked.click({ position: { x: 20, y: 12 } })
  await client.page.keyboard.press('Delete')
  await marked.waitFor({ state: 'detached' })
  // Wait until the message is hidden. If the test clicked earlier, the toolbar would ignore the click as the
  // second one of a double click.
  await client.page.getByText('Execution failed').waitFor({ state: 'hidden' })
  await editor.tool('Run').click()
  await gridRow('The run has finished').waitFor()
  await gridRow('went on').waitFor()
  await editor.tool('Run').waitFor()
  expect(await marked.count()).toBe(0)
})

test('if the user edits a table cell while the robot is at a breakpoint, the robot reads the new value', async () => {
  const { page, service } = client
  const reading = node('DataTable.read_cell', { row: 1, column: 'A', cell: 'found' }, { breakpoint: true })
  const robot = await storeRobot(service, 'Standing', [reading, print('read: ', variable('found'))])
  const pausedRow = page.locator('.flow-row.debugging')
  await editor.open(robot.robotId)
  await editor.tool('Debugging').click()
  await pausedRow.waitFor()
  await panel().getByRole('tab', { name: 'Data Sheet' }).click()
  await panel()
    .locator('canvas:visible')
    .first()
    .click({ position: { x: 90, y: 30 } })
  await page.keyboard.type('typed')
  await page.keyboard.press('F9')
  await editor.tool('Run').waitFor()
  await panel().getByRole('tab', { name: 'Log' }).click()
  await gridRow('read: typed').waitFor()

  await editor.tool('Debugging').click()
  await pausedRow.waitFor()
  await page.getByRole('button', { name: 'Close', exact: true }).click()
  await page.waitForURL((url) => !url.hash.includes('/arrange'))
  await editor.open((await storeRobot(service, 'Other')).robotId)
  await editor.tool('Stop').click()
  await waitForText('Execution stopped')
  await editor.tool('Run').waitFor()
})

test("the editor shows the log of a run even if the run's WebSocket address contains localhost", async () => {
  const { page, service } = client
  await page.route('**/scheduler/executor/run', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace('127.0.0.1', 'localhost') })
  })
  await editor.open((await storeRobot(service, 'Named', [print('heard')])).robotId)
  await editor.tool('Run').click()
  await gridRow('heard').waitFor()
  await editor.tool('Run').waitFor()
  await page.unrouteAll()
})

test('if the user stops a run in the log window, the editor shows the message "Execution stopped"', async () => {
  const steps = [print('under way'), node('Common.wait', { seconds: 60 })]
  await editor.open((await storeRobot(client.service, 'Long', steps)).robotId)
  await editor.tool('Run').click()
  const log = await client.subWindow('logwin')
  await log.getByRole('log').getByText('under way').waitFor()
  await clickToClose(log.getByRole('button', { name: 'Stop' }).last())
  await waitForText('Execution stopped')
  await editor.tool('Run').waitFor()
})

test('if a second run starts right after a stopped run, the editor still shows the second run as running', async () => {
  await editor.open(
    (await storeRobot(client.service, 'Again', [node('Dialog.input_box'), print('answered')])).robotId,
  )
  const forms = () => client.pages().filter((one) => one.url().includes('userform'))
  await editor.tool('Run').click()
  const [first] = await Promise.all([client.subWindow('userform'), client.page.waitForTimeout(1500)])
  const endMessage = client.page.waitForEvent('console', (line) => line.text().includes('executor_end'))
  await editor.tool('Stop').click()
  await editor.tool('Run').click()
  await expect.poll(() => first.isClosed()).toBe(true)
  await expect.poll(forms).toHaveLength(1)
  await endMessage
  expect(await editor.tool('Stop').isVisible()).toBe(true)
  await answer('yes')
  await gridRow('answered').waitFor()
  await editor.tool('Run').waitFor()
})

test('if the engine is killed during a run, the user sees a message and can start the next run', async () => {
  const question = node('Dialog.input_box', {}, { breakpoint: true })
  await editor.open((await storeRobot(client.service, 'Waiting', [question, print('survived')])).robotId)

  async function killEngine(): Promise<void> {
    process.kill(
      Number(readFileSync(join(client.installed.work, 'sandbox-engine/engine.pid'), 'utf8')),
      'SIGKILL',
    )
    const notice = client.page.getByText('The connection to the engine was lost')
    await notice.waitFor()
    await expect.poll(isMinimized).toBe(false)
    await expect.poll(() => client.pages().filter((one) => /logwin|userform/.test(one.url()))).toEqual([])
    await notice.waitFor({ state: 'hidden' })
  }

  await editor.tool('Run').click()
  await client.subWindow('userform')
  await expect.poll(isMinimized).toBe(true)
  await killEngine()

  await editor.tool('Debugging').click()
  await client.page.locator('.flow-row.debugging').waitFor()
  await killEngine()
  expect(await client.page.locator('.flow-row.debugging').count()).toBe(0)
  // Forget the errors that the browser has logged, because they only report that the connection to the killed
  // engine was interrupted.
  client.errors.length = 0

  await editor.tool('Run').click()
  await answer('yes')
  await gridRow('survived').waitFor()
  await editor.tool('Run').waitFor()
})
