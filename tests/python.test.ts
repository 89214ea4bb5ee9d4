import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { useLocalWheels } from '../sandbox/engine/local/python/test-wheels.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

const addWheel = useLocalWheels()
let client: SignedInClient
let editor: ReturnType<typeof editorOf>

beforeAll(async () => {
  client = await startSignedInClient()
  editor = editorOf(client.page)
})
afterEach(() => expect(client.errors.splice(0)).toEqual([]))
afterAll(() => client.remove())

const codeLine = (text: string) => client.page.locator('.view-line').filter({ hasText: text })
const sideTab = (name: string) =>
  client.page.locator('[aria-orientation=vertical]').getByRole('tab', { name })

async function addModule(name: string): Promise<void> {
  const { page } = client
  await page.getByTitle('New', { exact: true }).click()
  await page.getByRole('menuitem', { name: 'New Python module' }).click()
  await page.getByRole('dialog').locator('.ant-btn-primary:not(.ant-btn-loading)').waitFor()
  await page.getByRole('dialog').getByRole('textbox').fill(name)
  await page.keyboard.press('Enter')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await page.locator('.view-lines').click()
}

test('a robot can run a Python module that imports a package that the user has installed', async () => {
  const { page, service } = client
  addWheel('tiny_tax', '1.2', { 'tiny_tax.py': 'PERCENT = 13' })
  await editor.open((await storeRobot(service, 'Taxes')).robotId, 'Taxes')

  await sideTab('Python package management').click()
  await page.getByRole('button', { name: 'New Python Package' }).click()
  await page.getByLabel('Python Package Name').fill('tiny-tax')
  await page.getByRole('button', { name: 'Install', exact: true }).click()
  await page.getByRole('row', { name: 'tiny-tax 1.2' }).waitFor()
  await sideTab('Python package management').click()

  await addModule('tax')
  await page.keyboard.press('Control+a')
  await page.keyboard.type(
    "import tiny_tax \ndef main(args):\namount = int(args['net']) \nreturn amount * rate ",
  )
  const marker = page.locator('.squiggly-error')
  await expect.poll(() => marker.count()).toBe(1)
  await marker.hover({ force: true })
  await page.getByText('"rate" is not defined').waitFor()

  await page.keyboard.press('Control+Backspace')
  await page.keyboard.type('tiny_tax.PER')
  await page.locator('.suggest-widget .focused').getByText('PERCENT').waitFor()
  await page.keyboard.press('Tab')
  await page.keyboard.type(' // 100')
  await codeLine('return amount * tiny_tax.PERCENT // 100').waitFor()
  await marker.waitFor({ state: 'detached' })

  await page.getByRole('tab', { name: 'Configuration parameters' }).click()
  await page.getByRole('button', { name: 'Add Parameter' }).click()
  const parameterName = page.getByRole('textbox', { name: 'Parameter Name' })
  await parameterName.fill('net')
  await Promise.all([page.waitForResponse('**/param/update'), parameterName.blur()])

  await editor.showTab('Main')
  await editor.insertAtom('Run Python module')
  await page.locator('[data-parameter=module] .ant-select').click()
  await page.locator('.ant-select-item-option').getByText('tax', { exact: true }).click()
  await page.locator('[data-parameter=module_param]').getByRole('textbox').fill('200')
  await editor.insertAtom('Write to log')
  const message = page.locator('[data-parameter=message]')
  await message.getByRole('textbox').fill('tax due: ')
  await message.getByRole('button', { name: 'Select variable' }).click()
  await page
    .getByRole('button', { name: /^returned/ })
    .last()
    .click()
  await page.keyboard.press('Escape')

  await editor.tool('Run').click()
  const log = () => page.locator('.bottom-panel').innerText()
  await expect.poll(log).toContain('The run has finished')
  expect(await log()).toContain('tax due: 26')
  await editor.tool('Run').waitFor()
  await editor.leave()
}, 180_000)

test('if the user quickly switches between two Python modules, each module keeps its own text', async () => {
  const { page, service } = client
  const { robotId, ...robot } = await storeRobot(service, 'Two modules')
  const ids = [await robot.addModule('first', '# one\n'), await robot.addModule('second', '# two\n')]
  await editor.open(robotId)
  for (const path of ['/api/robot/module/open', '/api/robot/module/save']) {
    await service.steer('/test/answer', { path, delayMs: 700 })
  }
  await service.steer('/test/answer', { path: '/scheduler/lsp/session', isSilent: true })

  await sideTab('Process management').click()
  const show = (name: string) =>
    page.getByRole('tabpanel', { name: 'Process management' }).getByText(name).click()
  async function append(name: string, shown: string, text: string): Promise<void> {
    await show(name)
    await codeLine(shown).click()
    await page.keyboard.press('Control+End')
    await page.keyboard.type(text)
  }
  for (const name of ['first', 'second', 'first']) await show(name)
  await append('second', '# two', '# 2a')
  await append('first', '# one', '# 1a')
  await append('second', '# two', ' 2b')
  await append('first', '# one', ' 1b')
  await editor.leave()

  await service.steer('/test/reset', {})
  const stored = ids.map((moduleId) => service.post('/api/robot/module/open', { robotId, moduleId }))
  expect(await Promise.all(stored)).toMatchObject([
    { moduleContent: '# one\n# 1a 1b' },
    { moduleContent: '# two\n# 2a 2b' },
  ])
})
