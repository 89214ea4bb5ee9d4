import { afterAll, beforeAll, expect, test } from 'vitest'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient()))
afterAll(() => client.remove())

const mainFlow = [
  'Code.ForStep',
  '  Code.If',
  '    Common.print',
  '  Code.IfEnd',
  'Code.ForEnd',
  'Script.process',
]

test('if the client restarts, the editor still shows all actions that the user has added to a robot', async () => {
  let editor = editorOf(client.page)
  const expectOutline = (outline: string[]) => expect.poll(editor.outline).toEqual(outline)

  await client.page.getByRole('button', { name: 'Create an application' }).click()
  await client.page.getByRole('dialog').getByRole('textbox').fill('Invoices')
  await client.page.keyboard.press('Enter')
  await editor.untilOpen()

  await editor.addSubProcess('Booking')
  await editor.insertAtom('Wait')
  await editor.showTab('Main process')
  await expectOutline([])

  await editor.dragAtom('Count loop')
  await editor.insertAtom('If', 0)
  await editor.insertAtom('Write to log')
  await editor.dragAtom('Run sub-process', 4)
  await editor.rows.last().getByRole('button', { expanded: false }).click()
  await client.page.getByRole('menuitem', { name: 'Booking' }).click()
  const beforeMove = await editor.outline()
  // Select all text of the page, as Ctrl+A does. The editor must prevent the browser from dragging this text
  // instead of the row.
  await client.page.evaluate(() => getSelection()?.selectAllChildren(document.body))
  await editor.dragRow(4, 1)
  await expectOutline(mainFlow)

  await client.page.keyboard.press('Control+z')
  await expectOutline(beforeMove)
  await editor.tool('Redo').click()
  await expectOutline(mainFlow)

  await editor.rows.nth(1).click({ position: { x: 20, y: 12 } })
  await client.page.keyboard.press('Delete')
  await expectOutline(['Code.ForStep', 'Code.ForEnd', 'Script.process'])
  await editor.tool('Undo').click()
  await expectOutline(mainFlow)

  const texts = await editor.rows.allInnerTexts()
  expect(texts.at(-1)).toContain('Booking')
  await editor.leave()

  await client.restart()
  editor = editorOf(client.page)
  await client.page.getByRole('row', { name: 'Invoices' }).dblclick()
  await expectOutline(mainFlow)
  expect(await editor.rows.allInnerTexts()).toEqual(texts)
  await editor.showTab('Booking')
  await expectOutline(['Common.wait'])
  expect(client.errors).toEqual([])
})
