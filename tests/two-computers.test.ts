import type { Route } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { node, print } from '../sandbox/engine/samples/flow-builder.ts'
import type { SavedNode } from '../sandbox/engine/state/saved-flow.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'
import { trayOf } from './tray-menu.ts'

let office: SignedInClient
let home: SignedInClient

const portOf = ({ page }: SignedInClient) => page.evaluate(() => localStorage.getItem('route_port'))
let officePort: string | null

beforeAll(async () => {
  ;[office, home] = await Promise.all([startSignedInClient(), startSignedInClient()])
  const ownPort = await portOf(home)
  officePort = await portOf(office)
  // Both clients should use the same robots, but each client has its own engine, which stores its own robots.
  // So forward the requests of the client at home to the engine at the office.
  await home.page.route('**/api/robot/**', async (route) => {
    const url = route.request().url().replace(`:${ownPort}/`, `:${officePort}/`)
    // The request fails while the client at the office restarts.
    const response = await route.fetch({ url }).catch(() => undefined)
    await (response ? route.fulfill({ response }) : route.abort())
  })
})
afterAll(async () => {
  await home.page.unrouteAll({ behavior: 'ignoreErrors' })
  await Promise.all([office.remove(), home.remove()])
})

const atOffice = () => editorOf(office.page)

/**
 * Creates a robot with one action and opens it at the office. Then adds a second action at home. Returns a
 * function that reads the kinds of the stored actions.
 */
async function changeAtHome(name: string) {
  const robot = await storeRobot(office.service, name, [print('One.')])
  await robot.addProcess('Other', [])
  // Leave the editor first, because the client can't switch directly from one robot to another.
  await office.page.evaluate(() => (location.hash = '#/designer/projectManagement/projectCreated'))
  await atOffice().flow.waitFor({ state: 'detached' })
  await atOffice().open(robot.robotId)
  const atHome = editorOf(home.page)
  await atHome.open(robot.robotId)
  await atHome.insertAtom('Write to log')
  await atHome.leave()
  return async () => {
    const { robotId, processId } = robot
    const path = '/api/robot/process/process-json'
    const nodes: SavedNode[] = JSON.parse(await office.service.post<string>(path, { robotId, processId }))
    return nodes.map(({ key }) => key)
  }
}

async function showEntry(name: string): Promise<void> {
  const { page } = office
  await page.locator('[aria-orientation=vertical]').getByRole('tab', { name: 'Process management' }).click()
  await page.getByRole('tabpanel', { name: 'Process management' }).getByText(name).click()
}

const advanceClock = () =>
  office.page.evaluate(() => {
    const { now } = Date
    Date.now = () => now() + 600_000
  })

const waitForNewVersion = () => expect.poll(() => atOffice().outline()).toHaveLength(2)

test.each<[string, () => Promise<unknown>]>([
  [
    'opening another tab',
    async () => {
      await showEntry('Other')
      await atOffice().tab('Other').and(office.page.locator('[aria-selected=true]')).waitFor()
    },
  ],
  [
    'a click on Save',
    async () => {
      await atOffice().tool('Save').click()
      await office.page.getByText('Saved successfully').first().waitFor()
    },
  ],
  [
    'a click on Run',
    async () => {
      await atOffice().tool('Run').click()
      await waitForNewVersion()
    },
  ],
  ['closing the editor', () => atOffice().leave()],
  [
    'quitting the client',
    async () => {
      const { choose } = await trayOf(office.pages)
      await Promise.all([office.page.waitForEvent('close'), choose('Quit')])
      await office.restart()
      officePort = await portOf(office)
    },
  ],
])('if a robot was changed on another computer, %s does not overwrite this change', async (way, act) => {
  const stored = await changeAtHome(way)
  await advanceClock()
  await act()
  expect(await stored()).toHaveLength(2)
})

test('if a newer version from another computer replaces unsaved changes, Undo restores these changes', async () => {
  const { page } = office
  const stored = await changeAtHome('Unsaved')
  await atOffice().chooseInMenu(0, 'Delete')
  await advanceClock()
  await page.getByText('"Main process" was changed elsewhere').waitFor()
  await waitForNewVersion()
  expect(await stored()).toHaveLength(2)

  await atOffice().tool('Go back').click()
  const question = page.getByRole('dialog').filter({ hasText: 'Leave this page?' })
  await question.getByRole('button', { name: 'Cancel' }).click()
  await atOffice().tool('Undo').click()
  await expect.poll(stored, { timeout: 10_000 }).toEqual([])
})

test('if another computer adds an action and its UI element, the editor shows the action without an error', async () => {
  const { page, service } = office
  const { robotId, save } = await storeRobot(service, 'Element', [print('One.')])
  await page.evaluate(() => (location.hash = '#/designer/projectManagement/projectCreated'))
  await atOffice().flow.waitFor({ state: 'detached' })
  await atOffice().open(robotId)

  const element = { name: 'Send', elementData: JSON.stringify({ app: 'Notes', type: 'uia' }) }
  const request = { robotId, type: 'common', groupName: 'Notes', element }
  const { elementId } = await service.post<{ elementId: string }>('/api/robot/element/create', request)
  const reference = { type: 'element', value: 'Send', data: elementId }
  const click = { ...node('BrowserElement.click'), inputList: [{ key: 'element_data', value: [reference] }] }
  await save([print('One.'), click])
  await advanceClock()
  const refuse = (route: Route) => route.fulfill({ status: 500 })
  await page.route('**/api/robot/**', refuse)
  await Promise.all([page.waitForRequest('**/processModuleList'), page.mouse.move(300, 300)])
  await atOffice().chooseInMenu(0, 'Delete')
  await page.unroute('**/api/robot/**', refuse)

  await waitForNewVersion()
  expect(await atOffice().flow.getByLabel('names something').count()).toBe(0)
  // Undo the last change, so that the client doesn't ask about it when the next test leaves the editor.
  await atOffice().tool('Undo').click()
})

test("if a Python module was changed on another computer, its code isn't mixed with newly typed text", async () => {
  const { page, service } = office
  const { robotId, addModule } = await storeRobot(service, 'Code')
  const moduleId = await addModule('tax', 'rate = 1\n')
  await page.evaluate(() => (location.hash = '#/designer/projectManagement/projectCreated'))
  await atOffice().flow.waitFor({ state: 'detached' })
  await atOffice().open(robotId)
  await showEntry('tax')
  const code = page.locator('.code-editor .view-lines')
  await code.getByText('rate').waitFor()

  const moduleContent = 'rate = 2\nprint(rate)\n'
  await service.post('/api/robot/module/save', { robotId, moduleId, moduleContent })
  await advanceClock()
  await page.keyboard.type('more words and yet more of them', { delay: 100 })
  await code.getByText('print').waitFor()
  await atOffice().tool('Save').click()
  await page.getByText('Saved successfully').first().waitFor()
  expect(await service.post('/api/robot/module/open', { robotId, moduleId })).toEqual({ moduleContent })
})
