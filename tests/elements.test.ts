import { afterAll, beforeAll, expect, test } from 'vitest'
import { node } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient()))
afterAll(() => client.remove())

test("if the user renames or deletes a UI element, references in a sub-flow that isn't open are updated", async () => {
  const { page, service } = client
  const { robotId, addProcess } = await storeRobot(service, 'Elements')
  const elementData = JSON.stringify({ app: 'Notes', type: 'uia', path: [{ tag_name: 'Button' }] })
  const { elementId } = await service.post<{ elementId: string }>('/api/robot/element/create', {
    robotId,
    type: 'common',
    groupName: 'Notes',
    element: { name: 'Button_1', elementData },
  })
  const reference = { type: 'element', value: 'Button_1', data: elementId }
  const click = { ...node('BrowserElement.click'), inputList: [{ key: 'element_data', value: [reference] }] }
  const processId = await addProcess('Hidden', [click])

  const editor = editorOf(page)
  async function savedValue() {
    await page.keyboard.press('Control+s')
    const json = await service.post<string>('/api/robot/process/process-json', { robotId, processId })
    return JSON.parse(json)[0].inputList[0].value
  }

  await editor.open(robotId)
  await page.getByRole('tab', { name: 'Element management' }).click()
  await page.getByRole('button', { name: 'Notes' }).click()
  await page.getByRole('button', { name: 'Button_1' }).dblclick()
  await page.getByLabel('Element name').fill('Send')
  // Let the next request to save the element fail. The dialog must stay open with the new name, so that the
  // user can try again.
  await service.steer('/test/answer', { path: '/api/robot/element/update', status: 500 })
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByText('500 Internal Server Error').waitFor()
  await service.steer('/test/reset', {})
  // Wait before the next click. If it came earlier, the dialog would ignore it as the second click of a
  // double click.
  await page.waitForTimeout(1500)
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await expect.poll(savedValue, { interval: 500 }).toEqual([{ ...reference, value: 'Send' }])

  await page.getByRole('button', { name: 'Send' }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Delete element' }).click()
  await page.getByText('Deleted successfully').waitFor()
  await expect.poll(savedValue, { interval: 500 }).toEqual([])
  expect(client.errors).toEqual([expect.stringContaining('element/update')])
})
