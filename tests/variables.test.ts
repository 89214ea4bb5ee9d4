import { afterAll, beforeAll, expect, test } from 'vitest'
import { globalVariable, parameter, print, variable } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient()))
afterAll(() => client.remove())

/** Texts and references with similar names, which must stay the same when a variable is renamed. */
const lookAlikes = [
  { type: 'other', value: 'g_variable p_variable' },
  variable('p_variable'),
  globalVariable('g_variable 2'),
  parameter('p_variable_1'),
]
const message = (globalName: string, parameterName: string) => [
  globalVariable(globalName),
  parameter(parameterName),
  ...lookAlikes,
]

test("if the user renames a global variable, flows that aren't open also use the new name", async () => {
  const { page, service } = client
  const editor = editorOf(page)
  const flow = () => [print(...message('g_variable', 'p_variable'))]
  const robot = await storeRobot(service, 'Names', flow())
  const subId = await robot.addProcess('Never opened', flow())
  async function storedMessage(processId: string) {
    const text = await service.post<string>('/api/robot/process/process-json', {
      robotId: robot.robotId,
      processId,
    })
    return JSON.parse(text)[0].inputList.find(({ key }: { key: string }) => key === 'message').value
  }
  await robot.addGlobal('g_variable 2', 'Str', '')
  await editor.open(robot.robotId)

  await page.getByRole('tab', { name: 'Variable management' }).click()
  const panel = page.getByRole('tabpanel', { name: 'Variable management' })
  await panel.getByRole('button', { name: 'Add Variable' }).click()
  await panel.getByRole('textbox', { name: 'Variable Name', exact: true }).fill(' ')
  await panel.getByRole('button', { name: 'Save' }).click()
  await page.getByText('Variable name cannot be empty').waitFor()
  await panel.getByRole('textbox', { name: 'Variable Name', exact: true }).fill('total')
  await panel.getByRole('button', { name: 'Save' }).click()
  await panel.getByTitle('total').waitFor()
  await page.getByRole('tab', { name: 'Variable management' }).click()

  await page.getByRole('tab', { name: 'Configuration parameters' }).click()
  const names = page.getByRole('textbox', { name: 'Parameter Name' })
  for (const index of [0, 1]) {
    await page.getByRole('button', { name: 'Add Parameter' }).click()
    await names.nth(index).waitFor()
  }
  for (const [typed, kept] of [
    ['', 'p_variable'],
    ['p_variable_1', 'p_variable'],
    ['due-date 日', 'duedate'],
  ] as const) {
    await names.first().fill(typed)
    await names.first().blur()
    await expect.poll(() => names.first().inputValue()).toBe(kept)
  }

  await expect.poll(() => storedMessage(robot.processId)).toEqual(message('total', 'duedate'))
  await expect.poll(() => storedMessage(subId)).toEqual(message('total', 'p_variable'))

  // If the server rejects a new value, the client sends the value again when the user saves the robot.
  await service.steer('/test/answer', {
    path: '/api/robot/param/update',
    body: { code: '500000', message: 'Busy' },
  })
  const value = page.getByRole('textbox', { name: 'Value' }).first()
  await Promise.all([page.waitForResponse('**/param/update'), value.fill('June')])
  await service.steer('/test/reset', {})
  await editor.tool('Save').click()
  const scope = { robotId: robot.robotId, processId: robot.processId }
  await expect
    .poll(async () => JSON.stringify(await service.post('/api/robot/param/all', scope)))
    .toContain('June')

  await page.getByRole('button', { name: 'Search references' }).first().click()
  await page.getByRole('button', { name: 'Line 1' }).waitFor()
  expect(client.errors).toEqual([])
})
