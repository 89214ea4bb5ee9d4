import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { node, parameter, print, variable } from '../sandbox/engine/samples/flow-builder.ts'
import { storeComponent, storeRobot } from '../sandbox/engine/test-robots.ts'
import { clickToClose } from './closing-click.ts'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient()))
afterAll(() => client.remove())

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

async function ask(chat: Page, question: string): Promise<void> {
  await chat.getByRole('textbox').fill(question)
  await chat.keyboard.press('Enter')
  await chat.locator('article[aria-busy=false]').filter({ hasText: question }).waitFor()
}

/** Waits until the robot has written a text to the log, and then until the robot has ended. */
async function untilLogged(text: string | RegExp): Promise<void> {
  await client.page.getByText(text).first().waitFor()
  await editorOf(client.page).tool('Run').waitFor()
}

/**
 * A PDF file with Chinese text. Its font isn't embedded, so the text can only be read with a character map.
 */
const CHINESE_PDF = `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>
/Annots[<</Subtype/Link/Rect[0 0 50 50]/A<</S/URI/URI(https://example.com/)>>>>
<</Subtype/Link/Rect[60 0 90 50]/A<</S/URI/URI(ftp://example.com/)>>>>]>> endobj
4 0 obj <</Length 39>> stream
BT /F 24 Tf 20 150 Td <5408540C> Tj ET
endstream endobj
5 0 obj <</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[<</Type/Font
/Subtype/CIDFontType0/BaseFont/STSong-Light/FontDescriptor<</FontName/STSong-Light/Flags 6>>
/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 4>>>>]>> endobj
trailer <</Root 1 0 R>>`

test('if the user updates a reusable component in a robot, the typed parameter values are kept', async () => {
  const { page, service } = client
  const editor = editorOf(page)
  const greeting = (...value: unknown[]) => node('Data.set_variable', { value, variable: 'greeting' })
  const component = await storeComponent(service, 'Greeter', [greeting('Hello ', parameter('who'))])
  await component.addParameter('who')
  await component.addParameter('greeting', { varDirection: 1 })
  await page.getByText('The component I created').click()
  await page.getByText('Greeter').dblclick()
  await editor.untilOpen()
  await editor.tool('Custom Component Settings').click()
  await page.locator('.ant-drawer [data-parameter=who]').waitFor()
  await editor.tool('Custom Component Settings').click()
  await editor.tool('Release').click()
  await press(page, 'Confirm')
  await page.getByText('Published successfully').waitFor()
  await editor.leave()

  const { robotId } = await storeRobot(service, 'Caller', [print(variable('greeting_1'))])
  const entry = editor.palette.getByRole('treeitem', { name: 'Greeter' })
  async function openCaller(): Promise<void> {
    await editor.open(robotId)
    await page.locator('.ant-segmented-item').nth(1).click()
    await editor.palette.getByRole('treeitem', { name: 'Custom Component' }).click()
  }
  await openCaller()
  await editor.dragAtom('Greeter')
  await page.locator('[data-parameter=who]').getByRole('textbox').fill('Ada')
  await editor.tool('Run').click()
  await untilLogged('Hello Ada')
  await editor.leave()

  await component.addParameter('mark', { varValue: '!' })
  await component.save([greeting('Welcome ', parameter('who'), parameter('mark'))])
  await component.publish()
  await openCaller()
  const updateIcon = entry.getByRole('img', { name: 'A newer version' })
  await updateIcon.waitFor()
  await entry.getByRole('button').click()
  await press(page, 'Update: v2')
  await updateIcon.waitFor({ state: 'detached' })
  await editor.tool('Run').click()
  await untilLogged('Welcome Ada!')
  await editor.leave()
  expect(client.errors).toEqual([])
})

test('if the user accepts one AI-proposed action and rejects another, only the accepted action is saved', async () => {
  const { page, service } = client
  const editor = editorOf(page)
  const { robotId } = await storeRobot(service, 'Drafted')
  await editor.open(robotId)
  await press(page, 'AI Draft Composer')
  const chat = await client.subWindow('multichat')
  // The page must have a background colour. Otherwise, the corners of its window would be white in the dark
  // theme.
  const background = () => chat.evaluate(() => getComputedStyle(document.body).backgroundColor)
  await expect.poll(background).not.toBe('rgba(0, 0, 0, 0)')
  await ask(chat, 'Log something, then wait')
  await press(chat, 'Insert to canvas (AI draft)')
  await editor.rows.nth(1).getByRole('button', { name: 'Reject' }).click()
  await chat.close()
  await editor.rows.getByRole('button', { name: 'Confirm' }).click()
  await editor.leave()
  await editor.open(robotId)
  await editor.rows.getByText('Note the start').waitFor()
  expect(await editor.outline()).toEqual(['Common.print'])
  expect(await editor.rows.getByText('AI draft').count()).toBe(0)
  await editor.leave()
  expect(client.errors).toEqual([])
})

test('if a running robot opens an AI chat, the robot receives only the answer that the user selects', async () => {
  const { page, service, installed } = client
  const editor = editorOf(page)
  const file_path = join(installed.work, 'contract.pdf')
  writeFileSync(file_path, CHINESE_PDF)
  const flow = [
    node('ChatAI.chat', { chat: 'none' }),
    node('ChatAI.chat', { file_path, chat: 'chosen' }),
    print(variable('none'), ' and ', variable('chosen')),
  ]
  await editor.open((await storeRobot(service, 'Asker', flow)).robotId)
  await editor.tool('Run').click()
  const firstChat = await client.subWindow('multichat')
  await firstChat.getByText('Hi, what can I do for you?').waitFor()
  await firstChat.close()

  const chat = await client.subWindow('multichat')
  await chat.getByText('contract.pdf').last().click()
  await chat.locator('.textLayer').getByText('合同').waitFor()
  const links = chat.locator('.annotationLayer a[href]')
  await links.first().waitFor()
  expect(await links.evaluateAll((all: HTMLAnchorElement[]) => all.map(({ href }) => href))).toEqual([
    'https://example.com/',
  ])
  const request = chat.waitForRequest((one) => one.method() === 'POST')
  await ask(chat, 'Who signs?')
  expect((await request).postDataJSON().messages[0].content).toBe('合同')
  await ask(chat, 'Until when?')
  await press(chat, 'Save as output parameter')
  await chat.getByRole('checkbox', { name: 'Until when?' }).check()
  await clickToClose(chat.getByRole('button', { name: 'Save', exact: true }))
  await untilLogged(/\[\] and \[\{[^}]*"time":2,"query":"Until when\?"[^}]*sample[^}]*\}\]/)
  expect(client.errors).toEqual([])
})
