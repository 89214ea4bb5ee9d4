import { afterAll, beforeAll, expect, test } from 'vitest'
import { print } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { clickToClose } from './closing-click.ts'
import { editorOf } from './editor-page.ts'
import { pickerUser } from './picker-user.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient()))
afterAll(() => client.remove())

const button = (name: string) => client.page.getByRole('button', { name, exact: true })

test('if an AI-generated action fails, the user can let the AI fix the code and then insert the action', async () => {
  const { page, service } = client
  const editor = editorOf(page)
  const lines = Array.from({ length: 60 }, (_, line) => print(`line ${line + 1}`))
  await editor.open((await storeRobot(service, 'Smart', lines)).robotId)
  const scrollTop = () => editor.flow.evaluate((list) => list.scrollTop)
  await editor.rows.first().waitFor()
  await editor.flow.evaluate((list) => list.scrollTo(0, 1000))
  await editor.rows.filter({ hasText: 'line 23' }).click({ position: { x: 110, y: 16 } })
  const scrollPosition = await scrollTop()

  await editor.palette.getByRole('treeitem', { name: 'Smart Component' }).dblclick()
  await page.getByRole('textbox', { name: 'Question' }).fill('Add up my amounts')
  await page.keyboard.press('Enter')
  await page.getByText("This is the sandbox's sample").waitFor()
  await page.getByRole('heading', { name: 'Sum of amounts (sample)' }).click()
  // The Delete key must not delete the selected row of the flow, because the flow is hidden now.
  await page.keyboard.press('Delete')

  await page.getByRole('textbox', { name: 'Amounts, parted by commas' }).fill('12 yuan, 30 yuan')
  await button('Run').dblclick()
  await page.getByText(/^Source code error on line 11: .*ValueError/).waitFor()
  await button('One-click fix').click()
  await page.getByText('skips all that is no number').waitFor()
  await button('Confirm').dblclick()

  const row = editor.rows.filter({ hasText: 'Sum of amounts (sample)' })
  await row.waitFor()
  expect(await row.innerText()).toContain('12 yuan, 30 yuan')
  await expect.poll(scrollTop).toBe(scrollPosition)
  expect(await page.getByRole('dialog').count()).toBe(0)
  expect(
    await row.evaluate((own) => own.closest('#listwrapper > *')?.previousElementSibling?.textContent),
  ).toContain('line 23')

  await row.dblclick({ position: { x: 110, y: 16 } })
  await page.getByRole('textbox', { name: 'Amounts, parted by commas' }).fill('40 yuan, 2 yuan')
  await button('Edit').click()
  await page.getByText('skips all that is no number').waitFor()
  await button('Run').click()
  await page.getByText('Sum: 42.0').waitFor()
  await page.getByText('Execution successful').waitFor()
  await button('Cancel').click()
  await row.waitFor()
  expect(client.errors).toEqual([])
})

test('if the user adds a web element to a question for the AI, the generated code uses this element', async () => {
  const { page, service } = client
  const user = await pickerUser(service)
  await editorOf(page).palette.getByRole('treeitem', { name: 'Smart Component' }).dblclick()
  await page.getByRole('button', { name: 'Web automation' }).click()
  await page.getByText('[Element name]').hover()
  await button('Pick element').click()
  const toolbar = await client.subWindow('smartcompickmenu')
  await toolbar.getByRole('toolbar').waitFor()
  await user.pick('#send')
  await toolbar.getByRole('button', { name: 'Narrow the selection' }).click()
  await toolbar.getByText('Minimum level reached').waitFor()
  await toolbar.getByRole('button', { name: 'Cancel' }).click()
  await toolbar.getByRole('alertdialog').waitFor({ state: 'hidden' })
  await clickToClose(toolbar.getByRole('button', { name: 'Confirm' }))
  await page.keyboard.type(' twice')
  expect(await page.getByRole('textbox', { name: 'Question' }).innerText()).toContain('] twice')

  await button('Send').click()
  await page.getByRole('heading', { name: 'List the elements (sample)' }).waitFor()
  await button('Run').click()
  await page.getByText('button[@id="send"]').waitFor()
  expect(client.errors).toEqual([])
})
