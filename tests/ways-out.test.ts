import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import type { InvokeChannel, SendChannel } from '../common/channels.ts'
import { print } from '../sandbox/engine/samples/flow-builder.ts'
import type { SavedNode } from '../sandbox/engine/state/saved-flow.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { clickToClose } from './closing-click.ts'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'
import { waitUntil } from './wait-until.ts'

const SAVE = '/api/robot/process/save'

let client: SignedInClient
let robot: Awaited<ReturnType<typeof storeRobot>>

beforeAll(async () => {
  client = await startSignedInClient()
  const content = JSON.stringify({ commonSetting: { autoSave: false } })
  await client.service.post('/scheduler/file/write', { path: './.setting.json', mode: 'w', content })
  await client.reload()
  // If a page with unsaved work is closed, the browser asks the user, and the client has to answer this
  // question. Without this listener, Playwright would answer it.
  client.page.context().on('dialog', () => {})
})
afterAll(() => client.remove())

async function insertUnsaved(name: string): Promise<void> {
  robot = await storeRobot(client.service, name, [print('One.')])
  const editor = editorOf(client.page)
  await editor.open(robot.robotId)
  await editor.insertAtom('Write to log')
  expect(await storedAtoms()).toBe(1)
}

async function storedAtoms(): Promise<number> {
  const { robotId, processId } = robot
  const json = await client.service.post<string>('/api/robot/process/process-json', { robotId, processId })
  const nodes: SavedNode[] = JSON.parse(json)
  return nodes.length
}

const sendToMainProcess = (channel: SendChannel) =>
  client.page.evaluate((name) => Reflect.apply(window.desktopBridge!.ipc.send, undefined, [name]), channel)
const invokeMainProcess = (channel: InvokeChannel) =>
  client.page.evaluate(
    (name) => void Reflect.apply(window.desktopBridge!.ipc.invoke, undefined, [name]),
    channel,
  )

async function quitByTray(): Promise<void> {
  const tray = await waitUntil('the tray', () => client.pages().find((page) => page.url().endsWith('#tray')))
  await tray.getByRole('menuitem', { name: 'Quit' }).click()
}

const saveFailedDialog = () => client.page.getByRole('dialog').filter({ hasText: 'Save failed' })
const waitUntilEditorIsClosed = () => editorOf(client.page).flow.waitFor({ state: 'detached' })

const ways: Record<string, () => Promise<unknown>> = {
  'a click on the back button of the mouse': () => client.page.goBack(),
  'a switch to another screen': () => client.page.evaluate(() => void (location.hash = '#/actuator/robots')),
  'a click on the close button of the title bar': () =>
    client.page.getByRole('button', { name: 'Close', exact: true }).click(),
  'a click on the close button of the operating system': () => client.page.close({ runBeforeUnload: true }),
  'the navigation to another page': () => client.page.evaluate(() => void (location.href = '/boot.html')),
  'the end of offline mode': () => invokeMainProcess('exit-offline'),
}

describe("the unsaved changes of a robot can't be saved", () => {
  beforeAll(async () => {
    await insertUnsaved('Kept')
    await client.service.steer('/test/answer', { path: SAVE, status: 500 })
  })
  afterAll(async () => {
    await client.service.steer('/test/reset', {})
    await editorOf(client.page).leave()
  })

  test.each(
    Object.entries({
      ...ways,
      'a click on Quit in the tray menu': async () => {
        await invokeMainProcess('window-minimize')
        await quitByTray()
      },
      'the command to install an update': () => sendToMainProcess('quit-and-install-updates'),
    }),
  )('if saving fails after %s, the user can stay in the editor and loses no changes', async (_way, leave) => {
    await leave()
    await saveFailedDialog().getByRole('button', { name: 'Cancel' }).click()
    await saveFailedDialog().waitFor({ state: 'hidden' })
    expect(await client.page.evaluate(() => window.WindowManager?.isMinimized())).toBe(false)
    await expect.poll(() => client.page.url()).toContain('#/arrange/editorPage?')
    expect(await editorOf(client.page).outline()).toHaveLength(2)
  })
})

test.each(
  Object.entries({
    ...ways,
    'a click on the back button of the toolbar': () => editorOf(client.page).leave(),
  }),
)('after %s, the client saves all changes before the editor closes', async (way, leave) => {
  await insertUnsaved(way)
  await leave()
  await waitUntilEditorIsClosed()
  await client.page.waitForURL(/index\.html#\/\w+\/\w+/)
  expect(await storedAtoms()).toBe(2)
})

describe('the user has typed a question for the AI', () => {
  const componentQuestion = () => client.page.getByRole('textbox', { name: 'Question' })
  const answer = (name: string) => client.page.getByRole('dialog').getByRole('button', { name }).click()

  beforeAll(async () => {
    await insertUnsaved('Smart')
    await editorOf(client.page).palette.getByRole('treeitem', { name: 'Smart Component' }).dblclick()
    await componentQuestion().fill('Add up my amounts')
  })

  test.each(Object.entries({ ...ways, 'a click on Quit in the tray menu': quitByTray }))(
    'after %s, the client asks for confirmation before it discards an unsent question for the AI',
    async (_way, leave) => {
      await leave()
      await answer('Cancel')
      await client.page.getByRole('dialog').waitFor({ state: 'hidden' })
      await expect.poll(() => client.page.url()).toContain('#/arrange/smartComponent?')
      expect(await componentQuestion().innerText()).toBe('Add up my amounts')
    },
  )

  test('if the user confirms discarding an unsent question for the AI, the client returns to the editor', async () => {
    await client.page.getByRole('button', { name: 'Cancel' }).click()
    await answer('Confirm')
    await editorOf(client.page).flow.waitFor()
    await editorOf(client.page).leave()
  })
})

test('if the session has expired, the sign-in page opens even if a robot has unsaved changes', async () => {
  await insertUnsaved('Too late')
  const body = { code: '401', message: 'Sign in again' }
  await client.service.steer('/test/answer', { path: SAVE, body })
  await ways['a click on the back button of the mouse']!()
  await client.page.waitForURL('**/boot.html?code=401')
  await client.service.steer('/test/reset', {})
})

test('if the user quits after the session has expired, the client first warns about unsaved changes', async () => {
  async function expectQuestion(end: () => Promise<unknown>): Promise<void> {
    await end()
    const asked = client.page.getByRole('dialog').filter({ hasText: 'will be lost' })
    await asked.getByRole('button', { name: 'Cancel' }).click()
    await asked.waitFor({ state: 'hidden' })
  }
  await client.page.getByPlaceholder('Enter account').waitFor()
  await expectQuestion(quitByTray)
  await expectQuestion(ways['a click on the close button of the title bar']!)
  // This message has the same effect as a click on the operating system's close button: the main process asks
  // the page whether the window may be closed.
  await expectQuestion(() =>
    client.page.evaluate(() => window.desktopBridge?.ipc.send('window-close', { confirm: true })),
  )
  await client.signIn()
  await expectQuestion(quitByTray)
  await editorOf(client.page).open(robot.robotId)
  await expect.poll(() => editorOf(client.page).outline()).toHaveLength(2)
  await editorOf(client.page).leave()
})

test('if the user quits the client while the main window is minimized, the robot is saved first', async () => {
  await insertUnsaved('Quit')
  await invokeMainProcess('window-minimize')
  await Promise.all([client.page.waitForEvent('close'), quitByTray()])
  await client.restart()
  expect(await storedAtoms()).toBe(2)
})

test('if the user quits right after typing the value of a parameter, the client saves this value first', async () => {
  const { page } = client
  await robot.addParameter('city', { varType: 'Str', varValue: '[{"type":"other","value":"Bonn"}]' })
  await editorOf(page).open(robot.robotId)
  await page.getByRole('tab', { name: 'Configuration parameters' }).click()
  await page.locator('.tag-editor').filter({ hasText: 'Bonn' }).click()
  await page.route('**/param/update', async (route) => {
    await sleep(1000)
    await route.continue()
  })
  await page.keyboard.press('End')
  await page.keyboard.type(' am Rhein')
  await Promise.all([page.waitForEvent('close'), quitByTray()])
  await client.restart()
  const { robotId, processId } = robot
  const [parameter] = await client.service.post<object[]>('/api/robot/param/all', { robotId, processId })
  expect(JSON.stringify(parameter)).toContain('Bonn am Rhein')
})

test('if the session has expired and no changes are unsaved, the user can quit without a dialog', async () => {
  await editorOf(client.page).open(robot.robotId)
  await client.service.steer('/test/answer', { path: SAVE, body: { code: '401', message: 'Sign in again' } })
  await Promise.all([client.page.waitForEvent('close'), quitByTray()])
  await client.restart()
})

test("if the session expires before the user confirms quitting, the open recorder window isn't closed", async () => {
  const { page, service } = client
  await editorOf(page).open((await storeRobot(service, 'Recorded')).robotId)
  await editorOf(page).tool('Smart recording').click()
  const done = (await client.subWindow('record')).getByRole('button', { name: 'Done' })
  await done.waitFor()
  await quitByTray()
  await page.getByRole('dialog').filter({ hasText: 'will be lost' }).waitFor()
  await client.endSession()
  await page.waitForURL('**/boot.html?code=401')
  await client.signIn()
  await clickToClose(done)
})

test('SIGTERM ends the client even if nobody answers the dialog about unsaved changes', async () => {
  await insertUnsaved('Signal')
  await client.service.steer('/test/answer', { path: SAVE, status: 500 })
  await client.restart('SIGTERM')
  expect(await storedAtoms()).toBe(1)
})

test('if the page of the main window hangs, the user can still quit the client with the tray menu', async () => {
  client.page
    .evaluate(() => {
      for (;;);
    })
    .catch(() => {})
  await Promise.all([client.page.waitForEvent('close'), quitByTray()])
})
