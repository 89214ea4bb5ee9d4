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

const sendToShell = (channel: SendChannel) =>
  client.page.evaluate((name) => Reflect.apply(window.desktopBridge!.ipc.send, undefined, [name]), channel)
const invokeShell = (channel: InvokeChannel) =>
  client.page.evaluate(
    (name) => void Reflect.apply(window.desktopBridge!.ipc.invoke, undefined, [name]),
    channel,
  )

async function quitByTray(): Promise<void> {
  const tray = await waitUntil('the tray', () => client.pages().find((page) => page.url().endsWith('#tray')))
  await tray.getByRole('menuitem', { name: 'Quit' }).click()
}

const question = () => client.page.getByRole('dialog').filter({ hasText: 'Save failed' })
const waitUntilEditorIsClosed = () => editorOf(client.page).flow.waitFor({ state: 'detached' })

const ways: Record<string, () => Promise<unknown>> = {
  "the mouse's back button": () => client.page.goBack(),
  'another screen': () => client.page.evaluate(() => void (location.hash = '#/actuator/robots')),
  "the title bar's X": () => client.page.getByRole('button', { name: 'Close', exact: true }).click(),
  "the system's X": () => client.page.close({ runBeforeUnload: true }),
  'another page': () => client.page.evaluate(() => void (location.href = '/boot.html')),
  'the end of offline use': () => invokeShell('exit-offline'),
}

describe('after a failed save the user can stay, and nothing is gone', () => {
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
      "the tray's Quit": async () => {
        await invokeShell('window-minimize')
        await quitByTray()
      },
      "an update's installer": () => sendToShell('quit-and-install-updates'),
    }),
  )('%s', async (_way, leave) => {
    await leave()
    await question().getByRole('button', { name: 'Cancel' }).click()
    await question().waitFor({ state: 'hidden' })
    expect(await client.page.evaluate(() => window.WindowManager?.isMinimized())).toBe(false)
    await expect.poll(() => client.page.url()).toContain('#/arrange/editorPage?')
    expect(await editorOf(client.page).outline()).toHaveLength(2)
  })
})

test.each(Object.entries({ ...ways, "the toolbar's back button": () => editorOf(client.page).leave() }))(
  '%s saves first',
  async (way, leave) => {
    await insertUnsaved(way)
    await leave()
    await waitUntilEditorIsClosed()
    await client.page.waitForURL(/index\.html#\/\w+\/\w+/)
    expect(await storedAtoms()).toBe(2)
  },
)

describe('what is written for a smart component is dropped only when the user agrees', () => {
  const ownQuestion = () => client.page.getByRole('textbox', { name: 'Question' })
  const answer = (name: string) => client.page.getByRole('dialog').getByRole('button', { name }).click()

  beforeAll(async () => {
    await insertUnsaved('Smart')
    await editorOf(client.page).palette.getByRole('treeitem', { name: 'Smart Component' }).dblclick()
    await ownQuestion().fill('Add up my amounts')
  })

  test.each(Object.entries({ ...ways, "the tray's Quit": quitByTray }))('%s', async (_way, leave) => {
    await leave()
    await answer('Cancel')
    await client.page.getByRole('dialog').waitFor({ state: 'hidden' })
    await expect.poll(() => client.page.url()).toContain('#/arrange/smartComponent?')
    expect(await ownQuestion().innerText()).toBe('Add up my amounts')
  })

  test('and then at once', async () => {
    await client.page.getByRole('button', { name: 'Cancel' }).click()
    await answer('Confirm')
    await editorOf(client.page).flow.waitFor()
    await editorOf(client.page).leave()
  })
})

test('a session that has run out leads to the sign-in, and nothing holds the page', async () => {
  await insertUnsaved('Too late')
  const body = { code: '401', message: 'Sign in again' }
  await client.service.steer('/test/answer', { path: SAVE, body })
  await ways["the mouse's back button"]!()
  await client.page.waitForURL('**/boot.html?code=401')
  await client.service.steer('/test/reset', {})
})

test('whoever ends the client then is asked first, until the robot is open again', async () => {
  async function isAsked(end: () => Promise<unknown>): Promise<void> {
    await end()
    const asked = client.page.getByRole('dialog').filter({ hasText: 'will be lost' })
    await asked.getByRole('button', { name: 'Cancel' }).click()
    await asked.waitFor({ state: 'hidden' })
  }
  await client.page.getByPlaceholder('Enter account').waitFor()
  await isAsked(quitByTray)
  await isAsked(ways["the title bar's X"]!)
  // This message has the same effect as a click on the operating system's close button: the main process asks
  // the page whether the window may be closed.
  await isAsked(() =>
    client.page.evaluate(() => window.desktopBridge?.ipc.send('window-close', { confirm: true })),
  )
  await client.signIn()
  await isAsked(quitByTray)
  await editorOf(client.page).open(robot.robotId)
  await expect.poll(() => editorOf(client.page).outline()).toHaveLength(2)
  await editorOf(client.page).leave()
})

test('the client quits once it has saved, also while its window is minimised', async () => {
  await insertUnsaved('Quit')
  await invokeShell('window-minimize')
  await Promise.all([client.page.waitForEvent('close'), quitByTray()])
  await client.restart()
  expect(await storedAtoms()).toBe(2)
})

test('the client quits once it has stored the value of a parameter that was typed last', async () => {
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

test('the client quits also when its session has run out, where nothing is unsaved', async () => {
  await editorOf(client.page).open(robot.robotId)
  await client.service.steer('/test/answer', { path: SAVE, body: { code: '401', message: 'Sign in again' } })
  await Promise.all([client.page.waitForEvent('close'), quitByTray()])
  await client.restart()
})

test('a recorder outlives a session that ends while the user is asked whether to quit', async () => {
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

test('a signal ends the client, though nobody answers its question', async () => {
  await insertUnsaved('Signal')
  await client.service.steer('/test/answer', { path: SAVE, status: 500 })
  await client.restart('SIGTERM')
  expect(await storedAtoms()).toBe(1)
})

test('a page that hangs keeps nobody from quitting', async () => {
  client.page
    .evaluate(() => {
      for (;;);
    })
    .catch(() => {})
  await Promise.all([client.page.waitForEvent('close'), quitByTray()])
})
