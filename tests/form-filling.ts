import type { Locator, Page } from 'playwright'
import { expect } from 'vitest'
import type { Field } from '../sandbox/engine/console/design/atom-catalogue.ts'
import { pieces, variable } from '../sandbox/engine/samples/flow-builder.ts'

/** Fills in a parameter of an action like a user. Returns the value that the client should then store. */
type Filler = (box: Locator, field: Field) => Promise<unknown>

const texts = ['0', 'two\nlines', '<img src=x onerror="console.error(1)">', '', 'false', ' a *** @{b} 发票 ']
const special = (text: string) => ({ rpa: 'special', value: pieces(text) })
const labelOf = ({ label }: NonNullable<Field['options']>[number]) =>
  typeof label === 'string' ? label : label['en-US']

/**
 * Returns a function that finds the `Filler` for a parameter. Some fillers also select the variable
 * `variableName`, which must be a result of the first action.
 */
export function fillersOf(page: Page, variableName: string) {
  const dialog = page.getByRole('dialog')
  let turn = 0

  async function type(box: Locator, text: string): Promise<void> {
    await box.getByRole('textbox').fill(text)
    await box.getByRole('textbox').blur()
  }

  async function select(box: Locator, label?: string): Promise<string> {
    await box.locator('.ant-select').click()
    const list = page
      .locator(`#${await box.getByRole('combobox').getAttribute('aria-controls')}`)
      .locator('..')
    const option = label ? list.getByTitle(label, { exact: true }) : list.locator('[title]').first()
    const title = await option.innerText()
    await option.click()
    return title
  }

  async function confirm(): Promise<void> {
    await dialog.locator('.ant-modal-footer .ant-btn-primary').click()
    await dialog.waitFor({ state: 'hidden' })
  }

  async function enterDate(input: Locator, date: string): Promise<void> {
    await input.click()
    await input.fill(date)
    await input.press('Enter')
  }

  const text: Filler = async (box, { key, formType }) => {
    const typed = formType.type === 'RESULT' ? `${key}_${turn++}` : (texts[turn++ % texts.length] ?? '')
    await type(box, typed)
    if (key !== 'message') return pieces(typed, formType.type === 'RESULT' ? 'var' : 'other')
    await box.getByLabel('Select variable').click()
    await page.getByRole('button', { name: new RegExp(`^${variableName} `) }).click()
    await page.keyboard.type('!')
    await page.keyboard.press('Escape')
    return pieces([...(typed ? [typed] : []), variable(variableName), '!'])
  }

  const fillers: Record<string, Filler | undefined> = {
    async SELECT(box, { options }) {
      const second = options?.[1]
      await select(box, second && labelOf(second))
      return second?.value ?? expect.stringMatching(/./)
    },
    async RADIO(box, { options }) {
      await box.getByRole('radio').last().check()
      return options?.at(-1)?.value
    },
    async CHECKBOXGROUP(box, { options }) {
      await box.getByRole('checkbox').last().check()
      return [options?.at(-1)?.value]
    },
    CHECKBOX: (box, field) =>
      box
        .getByRole('checkbox')
        .click()
        .then(() => !field.default),
    SWITCH: (box, field) =>
      box
        .getByRole('switch')
        .click()
        .then(() => !field.default),
    FONTSIZENUMBER: (box, { min = 0 }) =>
      box
        .getByRole('spinbutton')
        .fill(String(min))
        .then(() => min),
    SLIDER: (box) =>
      box
        .getByRole('spinbutton')
        .fill('0')
        .then(() => 0),
    GRID: (box) =>
      box
        .getByRole('radio')
        .last()
        .check()
        .then(() => 9),
    DEFAULTPASSWORD: (box) =>
      box
        .locator('input')
        .fill('s3cret')
        .then(() => 's3cret'),
    async DEFAULTDATEPICKER(box) {
      await enterDate(box.locator('input'), '2024-03-05')
      return expect.stringMatching(/^2024-03-05 [\d:]{8}$/)
    },
    async RANGEDATEPICKER(box) {
      await enterDate(box.locator('input').first(), '2024-03-05')
      await enterDate(box.locator('input').last(), '2024-03-09')
      return [expect.stringMatching(/^2024-03-05 /), expect.stringMatching(/^2024-03-09 /)]
    },
    async KEYBOARD(box) {
      await box.getByRole('group').press('Enter')
      await page.keyboard.press('Control+j')
      return pieces('Ctrl + j')
    },
    async OPTIONSLIST(box) {
      await box.getByRole('textbox').first().fill('<b>')
      return expect.arrayContaining([expect.objectContaining({ value: special('<b>') })])
    },
    async PROCESSPARAM(box) {
      await type(box, 'May')
      return [{ varId: expect.any(String), varName: 'month', varValue: special('May') }]
    },
    async SCRIPTPARAMS(box) {
      await box.getByRole('button', { name: 'Add Parameter' }).click()
      await box.getByRole('textbox', { name: 'para', exact: true }).fill('0')
      return JSON.stringify([{ varName: 'para', varValue: special('0') }])
    },
    async AIWORKFLOW(box) {
      await select(box)
      await box.getByRole('textbox').first().fill('ask')
      return expect.objectContaining({
        inputs: expect.arrayContaining([expect.objectContaining({ value: special('ask') })]),
      })
    },
    FACTORELEMENT: async (box) => JSON.stringify({ preset: [await select(box)], custom: [] }),
    REMOTEPARAMS: (box) => select(box).then(() => expect.stringMatching(/./)),
    async REMOTEFOLDERS(box) {
      await box.getByRole('button').click()
      const row = dialog.locator('[data-row-key]').first()
      await row.click()
      const fileId = await row.getAttribute('data-row-key')
      await confirm()
      return pieces(fileId)
    },
    async replace_table(box) {
      await box.getByRole('button').click()
      await dialog.getByRole('button', { name: 'Add replace rule' }).click()
      await dialog.getByRole('textbox').first().fill('<name>')
      await dialog.getByRole('button', { name: 'Save' }).click()
      await confirm()
      return JSON.stringify([{ origintext: special('<name>'), replacetext: special('') }])
    },
  }

  /**
   * Returns the filler for a parameter. If the parameter is edited with a button, its key determines the
   * filler, otherwise its form type. Returns undefined for a button that doesn't change a value.
   */
  return ({ key, formType: { type: kind } }: Field) =>
    /^(MODALBUTTON|MOUSEPOSITION)$/.test(kind) ? fillers[key] : (fillers[kind] ?? text)
}
