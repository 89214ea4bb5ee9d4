import type { Locator } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { node, print, variable } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { clickToClose } from './closing-click.ts'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'
import { waitUntil } from './wait-until.ts'

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient()))
afterAll(() => client.remove())

/** Returns the texts, the height and the number of ticked options of each control in a form. */
const getControls = (form: Locator) =>
  form.locator('.ant-form-item').evaluateAll((items: HTMLElement[]) =>
    items.map((item) => {
      const field = item.querySelector<HTMLInputElement>('input:is(.ant-input, .ant-picker *)')
      const texts = [...item.innerText.split('\n'), field?.value || field?.placeholder].filter(Boolean)
      return { texts, height: item.offsetHeight, ticked: item.querySelectorAll(':checked').length }
    }),
  )

test('a custom dialog that a running robot opens has the same fields as the preview in the designer', async () => {
  const { page, service } = client
  const editor = editorOf(page)
  const flow = [node('Dialog.custom_box', { box_title: 'Order', form: 'order' }), print(variable('order'))]
  await editor.open((await storeRobot(service, 'Order', flow)).robotId)
  await editor.openRow(0)
  await page.getByRole('button', { name: 'Design the form' }).click()

  const designer = page.getByRole('dialog', { name: 'Custom Component' })
  const controls = designer.getByRole('listitem').and(page.locator('[aria-current]'))
  const setting = (name: string) => designer.locator(`[data-parameter=${name}]`)
  const tile = (name: string) => designer.getByRole('button', { name, exact: true })

  await tile('Text box').dragTo(designer.getByRole('list'), { steps: 10 })
  await setting('label').getByRole('textbox').fill('Customer')
  await setting('defaultValue').getByRole('textbox').fill('Ann')
  await tile('Password').dblclick()
  await tile('Date and time').dblclick()
  await setting('defaultValue').locator('input').click()
  await setting('defaultValue').locator('input').fill('2024-03-05')
  await page.keyboard.press('Enter')
  await tile('File chooser').dblclick()
  await setting('label').getByRole('textbox').fill('Invoice')
  for (const kind of ['Radio buttons', 'Check boxes']) {
    await tile(kind).dblclick()
    await setting('options').getByRole('button', { name: 'Add item' }).click()
    await controls.last().getByText('Option 2').click()
  }
  for (const kind of ['Drop-down', 'Multi-select', 'Text']) await tile(kind).dblclick()
  await controls.filter({ hasText: 'Invoice' }).click()

  await designer.getByRole('button', { name: 'Preview' }).click()
  const preview = page.getByRole('region', { name: 'Order' })
  await preview.getByText('Invoice').waitFor()
  const previewed = await getControls(preview)
  expect(previewed).toHaveLength(9)
  await preview.getByRole('button', { name: 'Confirm' }).click()
  await designer.getByRole('button', { name: 'Confirm' }).click()

  await editor.tool('Run').click()
  const form = (await client.subWindow('userform')).getByRole('region', { name: 'Order' })
  await expect.poll(() => getControls(form)).toEqual(previewed)
  await form.getByRole('button', { name: 'Browse' }).click()
  const chooser = await waitUntil('the file dialog', () =>
    client.pages().find((one) => one.url().endsWith('#box')),
  )
  await chooser.getByRole('textbox', { name: 'Path' }).fill('/a.pdf')
  await clickToClose(chooser.getByRole('button', { name: 'OK' }))
  await form.locator('.ant-select').first().click()
  await form.page().getByTitle('Option 1').click()
  // The window becomes one pixel larger than the page has requested. If the page then requested the new size
  // again, the window would keep growing.
  expect(await form.page().evaluate(() => innerWidth)).toBeLessThan(510)
  await clickToClose(form.getByRole('button', { name: 'Confirm' }))

  const printed = async () => {
    const line = await page
      .getByText(/result_button/)
      .last()
      .textContent()
    return JSON.parse(/\{.*\}/.exec(line ?? '')?.[0].replaceAll("'", '"') ?? '')
  }
  const answer = {
    result_button: 'confirm',
    input_box_1: 'Ann',
    password_box_1: '',
    datepicker_box_1: '2024-03-05',
    path_input_box_1: '/a.pdf',
    radio_box_1: 'Option 2',
    check_box_1: ['Option 2'],
    single_select_box_1: 'Option 1',
    multi_select_box_1: [],
  }
  expect(await printed()).toEqual(answer)

  await service.steer('/test/variants', { names: 'plain-dialogs' })
  await editor.tool('Run').click()
  const plainForm = (await client.subWindow('userform')).getByRole('region', { name: 'Order' })
  await expect.poll(() => getControls(plainForm)).toEqual(previewed)
  await clickToClose(plainForm.getByRole('button', { name: 'Confirm' }))
  await expect.poll(printed).toEqual({ ...answer, path_input_box_1: '', single_select_box_1: '' })
  expect(client.errors).toEqual([])
})
