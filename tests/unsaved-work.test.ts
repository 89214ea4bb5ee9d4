import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { node, print } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { clickToClose } from './closing-click.ts'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'
import { waitUntil } from './wait-until.ts'

let client: SignedInClient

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

const dialog = (name: string) => client.page.getByRole('dialog', { name })
const editor = () => editorOf(client.page)

let robotCount = 0
let moduleId: string
let robot: Awaited<ReturnType<typeof storeRobot>>
/**
 * Creates a robot and opens it in the editor. Before that, leaves the editor, because the client can't switch
 * directly from one robot to another.
 */
async function openRobot(...flow: Parameters<typeof storeRobot>[2] & {}): Promise<void> {
  // Wait until the previous robot has ended. If it ended outside of the editor, its log would open and cover
  // the next robot.
  await editor().tool('Stop').waitFor({ state: 'hidden' })
  await client.page.evaluate(() => (location.hash = '#/designer/projectManagement/projectCreated'))
  await editor().flow.waitFor({ state: 'detached' })
  robot = await storeRobot(client.service, `Robot ${++robotCount}`, flow)
  moduleId = await robot.addModule('tax', '# rate\n')
  await editor().open(robot.robotId)
}

/**
 * A kind of unsaved work. `begin` creates the work, `find` opens the screen on which it should return,
 * `isThere` checks that nothing was lost, and `end` discards the work.
 */
interface Work {
  begin(): Promise<unknown>
  find(): Promise<unknown>
  isThere(): Promise<unknown>
  end(): Promise<unknown>
}

const addTask = () => client.page.getByRole('button', { name: 'Add Task' }).click()
const taskName = () => dialog('Add Task').getByRole('textbox', { name: 'Task Name' })
const question = () => client.page.getByRole('textbox', { name: 'Question' })
async function showTasks(): Promise<void> {
  await client.page.evaluate(() => (location.hash = '#/actuator/scheduleTasks'))
  await addTask()
}
async function showSmartComponent(): Promise<void> {
  await editor().open(robot.robotId)
  await editor().palette.getByRole('treeitem', { name: 'Smart Component' }).dblclick()
}

const works: Record<string, Work> = {
  'changes in a flow, a Python module and a table cell': {
    async begin() {
      const { page } = client
      await openRobot(print('One.'))
      await page
        .locator('[aria-orientation=vertical]')
        .getByRole('tab', { name: 'Process management' })
        .click()
      await page.getByRole('tabpanel', { name: 'Process management' }).getByText('tax').click()
      await page.locator('.view-line').filter({ hasText: '# rate' }).click()
      await page.keyboard.press('Control+End')
      await page.keyboard.type('RATE = 19')
      await editor().showTab('Main process')
      await editor().insertAtom('Write to log')
      await page.getByRole('tab', { name: 'Data Sheet' }).click()
      await page
        .getByRole('tabpanel', { name: 'Data Sheet' })
        .locator('canvas:visible')
        .first()
        .click({ position: { x: 90, y: 60 } })
      await page.keyboard.type('Typed')
    },
    find: () => editor().open(robot.robotId),
    async isThere() {
      await expect.poll(() => editor().outline()).toHaveLength(2)
      await editor().leave()
      const { robotId, processId } = robot
      const read = (path: string, query: object) => client.service.post<unknown>(path, { robotId, ...query })
      const stored = [
        await read('/api/robot/process/process-json', { processId }),
        await read('/api/robot/module/open', { moduleId }),
        await read('/scheduler/datatable/open', { project_id: robotId, filename: 'data_table' }),
      ]
      expect(JSON.parse(String(stored[0]))).toHaveLength(2)
      expect(JSON.stringify(stored[1])).toContain('RATE = 19')
      expect(JSON.stringify(stored[2])).toContain('Typed')
    },
    end: async () => {},
  },
  'text in a dialog': {
    begin: () => showTasks().then(() => taskName().fill('Nightly')),
    find: showTasks,
    isThere: () => expect.poll(() => taskName().inputValue()).toBe('Nightly'),
    end: () => dialog('Add Task').getByRole('button', { name: 'Cancel' }).click(),
  },
  'a question for a smart component': {
    async begin() {
      await openRobot()
      await showSmartComponent()
      await question().fill('Add up my amounts')
    },
    find: showSmartComponent,
    isThere: () => expect.poll(() => question().innerText()).toBe('Add up my amounts'),
    async end() {
      await client.page.getByRole('button', { name: 'Cancel' }).click()
      await client.page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click()
      await editor().flow.waitFor()
    },
  },
  'a recording': {
    async begin() {
      await openRobot()
      await editor().tool('Smart recording').click()
      await (await client.subWindow('record')).getByRole('button', { name: 'Done' }).waitFor()
    },
    find: async () => {},
    isThere: async () => (await client.subWindow('record')).getByRole('button', { name: 'Done' }).waitFor(),
    end: async () => clickToClose((await client.subWindow('record')).getByRole('button', { name: 'Done' })),
  },
  'an answer to a question of a running robot': {
    async begin() {
      await openRobot(node('Dialog.input_box'))
      await editor().tool('Run').click()
      await (await client.subWindow('userform')).getByRole('textbox').fill('Typed')
    },
    find: async () => {},
    async isThere() {
      const form = await client.subWindow('userform')
      expect(await form.getByRole('textbox').inputValue()).toBe('Typed')
    },
    end: async () =>
      clickToClose((await client.subWindow('userform')).getByRole('button', { name: 'Confirm' })),
  },
}

const signInPage = '**/boot.html?code=401'

/** All ways to leave unsaved work, and what the user has to do afterwards to return to it. */
const ways: Record<string, { leave(): Promise<unknown>; comeBack(): Promise<unknown> }> = {
  'opens another screen': {
    leave: () =>
      client.page.evaluate(() => void (location.hash = '#/designer/componentManagement/componentCreated')),
    comeBack: async () => {},
  },
  'opens another page': {
    leave: () =>
      client.page.evaluate(() => {
        document.title = 'The page before'
        location.href = '/boot.html'
      }),
    comeBack: () =>
      client.page.waitForFunction(
        () => document.title !== 'The page before' && /index\.html#\/\w+\/\w+/.test(location.href),
      ),
  },
  'quits the client': {
    async leave() {
      const tray = await waitUntil('the tray', () =>
        client.pages().find((page) => page.url().endsWith('#tray')),
      )
      await tray.getByRole('menuitem', { name: 'Quit' }).click()
    },
    comeBack: () => client.restart(),
  },
  'has to sign in again': {
    leave: () => client.endSession(),
    async comeBack() {
      await client.page.waitForURL(signInPage)
      await client.signIn()
    },
  },
}

/**
 * What happens when the user leaves unsaved work: the work stays open, the client asks whether the work may
 * be lost, or the client restores the work when the user returns.
 */
type Outcome = 'stays open' | 'asks' | 'is restored'

const outcomes: Record<string, Record<string, Outcome>> = {
  'changes in a flow, a Python module and a table cell': {
    'opens another screen': 'is restored',
    'opens another page': 'is restored',
    'quits the client': 'is restored',
    'has to sign in again': 'is restored',
  },
  'text in a dialog': {
    'opens another screen': 'stays open',
    'opens another page': 'is restored',
    'quits the client': 'asks',
    'has to sign in again': 'is restored',
  },
  'a question for a smart component': {
    'opens another screen': 'asks',
    'opens another page': 'asks',
    'quits the client': 'asks',
    'has to sign in again': 'is restored',
  },
  'a recording': {
    'opens another screen': 'stays open',
    'opens another page': 'is restored',
    'quits the client': 'asks',
    'has to sign in again': 'is restored',
  },
  'an answer to a question of a running robot': {
    'opens another screen': 'stays open',
    'opens another page': 'asks',
    'quits the client': 'asks',
    'has to sign in again': 'stays open',
  },
}

describe.each(Object.entries(works))('unsaved work: %s', (name, work) => {
  test.each(Object.entries(ways))(
    'if the user %s, the client keeps unsaved work or warns before discarding it',
    async (way, { leave, comeBack }) => {
      const outcome = outcomes[name]?.[way]
      await work.begin()
      await leave()
      if (outcome === 'asks') {
        const asked = client.page.getByRole('dialog').filter({ hasText: 'will be lost' })
        await asked.getByRole('button', { name: 'Cancel' }).click()
        await asked.waitFor({ state: 'hidden' })
      }
      if (outcome === 'is restored') {
        await comeBack()
        await work.find()
      }
      await work.isThere()
      await work.end()
      // The unsaved work has delayed the sign-in page, so this page only opens now.
      if (outcome === 'stays open' && way === 'has to sign in again') await comeBack()
    },
  )
})

test("if a robot's question is open, closing the main window shows a warning before the client quits", async () => {
  const { page } = client
  await storeRobot(client.service, 'Asker', [node('Dialog.input_box')])
  await page.evaluate(() => (location.hash = '#/designer/projectManagement/projectCreated'))
  await client.reload()
  const row = page.getByRole('row').filter({ hasText: 'Asker' })
  await row.hover()
  await row.getByRole('button', { name: 'Run', exact: true }).click()
  await (await client.subWindow('userform')).getByRole('textbox').fill('Typed')
  await page.getByRole('button', { name: 'Close', exact: true }).last().dispatchEvent('click')
  const confirm = (text: string) =>
    page.getByRole('dialog').filter({ hasText: text }).getByRole('button', { name: 'Confirm' })
  await confirm('Exit Program').click()
  await clickToClose(confirm('will be lost'))
})
