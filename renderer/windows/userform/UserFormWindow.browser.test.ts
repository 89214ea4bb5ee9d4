import { afterEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent, type Locator } from 'vitest/browser'
import { createDialogControl } from '@/automation/dialog-form/catalogue'
import { parseDesign, stringifyDesign } from '@/automation/dialog-form/design'
import { changeSetting } from '@/automation/dialog-form/link-rules'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import { message } from '@/ui'
import { enableTabNavigation } from '@/ui/ant-design-fixes/tab-navigation'
import { createQuestionForm } from './question-form'
import UserFormWindow from './UserFormWindow.vue'

afterEach(() => vi.restoreAllMocks())

function ask(question: Record<string, unknown>, height = 800) {
  const emitTo = vi.spyOn(windowManager, 'emitTo').mockResolvedValue(true)
  const closeWindow = vi.spyOn(windowManager, 'closeWindow').mockReturnValue()
  const setWindowSize = vi.spyOn(windowManager, 'setWindowSize').mockResolvedValue()
  const option = createQuestionForm({ outputkey: 'out', ...question })
  vi.spyOn(screen, 'availHeight', 'get').mockReturnValue(height)
  render(UserFormWindow, { props: { option, reply: { reply_event_id: '7' } } })
  const getSentData = () => emitTo.mock.calls.map(([message]) => message?.data)
  const expectAnswer = (data: object) => expect.poll(getSentData).toEqual([{ reply_event_id: '7', data }])
  return { emitTo, closeWindow, setWindowSize, getSentData, expectAnswer }
}

const clickButton = (name: string) => page.getByRole('button', { name, exact: true }).click()
const createCustomDialog = (...formList: ReturnType<typeof createDialogControl>[]) => ({
  key: 'Dialog.custom_box',
  design_interface: stringifyDesign({ ...parseDesign(''), formList }),
})
const question = { key: 'Dialog.message_box', button_type: 'yes_no_maybe', message_content: 'Go on?' }

test.each([
  ['a message', 'No', question, { out: 'no' }],
  ['a message', 'Close', question, { result_button: 'cancel' }],
  ['no controls', 'Confirm', { key: 'Dialog.custom_box' }, { result_button: 'confirm' }],
  [
    'a text field',
    'Confirm',
    { key: 'Dialog.input_box', input_type: 'text' },
    { out: '', result_button: 'confirm' },
  ],
  [
    'a password field',
    'Cancel',
    { key: 'Dialog.input_box', default_input: 'secret' },
    { result_button: 'cancel' },
  ],
])(
  'if a dialog contains %s, the button "%s" sends the answer and closes the dialog',
  async (_name, button, asked, answer) => {
    const { expectAnswer, closeWindow } = ask(asked)
    await clickButton(button)
    await expectAnswer(answer)
    expect(closeWindow).toHaveBeenCalledOnce()
  },
)

test("if a message opens while the user types, the keys Enter and Space don't send an answer", async () => {
  enableTabNavigation()
  const { expectAnswer, getSentData } = ask(question)
  await expect.poll(() => document.activeElement?.textContent).toContain('Go on?')
  await userEvent.keyboard('{Enter} ')
  expect(getSentData()).toEqual([])
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}')
  await expectAnswer({ out: 'yes' })
})

test('if a text field has a default value, the text that the user types replaces this value', async () => {
  const { expectAnswer } = ask({ key: 'Dialog.input_box', input_type: 'text', default_input: '500' })
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('250')
  await clickButton('Confirm')
  await expectAnswer({ out: '250', result_button: 'confirm' })
})

test("if the password doesn't have 4 to 16 characters, the dialog shows an error and sends no answer", async () => {
  const { expectAnswer, getSentData } = ask({
    key: 'Dialog.input_box',
    input_type: 'password',
    input_title: 'PIN',
  })
  for (const invalidPassword of ['', 'abc', 'x'.repeat(17)]) {
    await page.getByLabelText('PIN').fill(invalidPassword)
    await clickButton('Confirm')
    await expect.element(page.getByText('PIN must be 4-16 characters')).toBeVisible()
  }
  expect(getSentData()).toEqual([])
  await page.getByLabelText('PIN').fill('abcd')
  await clickButton('Confirm')
  await expectAnswer({ out: 'abcd', result_button: 'confirm' })
})

test('if no option of a required checkbox group is selected, the dialog shows an error', async () => {
  const checkboxGroup = createDialogControl('CHECKBOX_GROUP')
  changeSetting(checkboxGroup, 'required', true)
  const { expectAnswer } = ask(
    createCustomDialog(createDialogControl('PASSWORD'), checkboxGroup, createDialogControl('TEXT_DESC')),
  )
  await clickButton('Confirm')
  await expect.element(page.getByText('Check boxes cannot be empty')).toBeVisible()
  await page.getByText('Option 1').click()
  await clickButton('Confirm')
  await expectAnswer({ check_box_1: ['Option 1'], result_button: 'confirm' })
})

test.each([
  ['types a valid date', '2098年12月28日9:30', '2098-12-28'],
  ['leaves the date empty', '{Delete}', ''],
])('if the typed date is invalid, the dialog stays open until the user %s', async (_, keys, expected) => {
  enableTabNavigation()
  const { expectAnswer, getSentData } = ask(createCustomDialog(createDialogControl('DATEPICKER')))
  const date = page.getByRole('textbox')
  await date.click()
  await userEvent.keyboard('12-28')
  for (let count = 0; count < 2; count++) {
    await clickButton('Confirm')
    await expect.element(page.getByText('"12-28" could not be used')).toBeVisible()
    await expect.element(date).toHaveValue('')
  }
  expect(getSentData()).toEqual([])
  while (document.activeElement !== date.element()) await userEvent.keyboard('{Shift>}{Tab}{/Shift}')
  await userEvent.keyboard(keys)
  await clickButton('Confirm')
  await expectAnswer({ datepicker_box_1: expected, result_button: 'confirm' })
})

test("if the file dialog can't be opened again, the form keeps the files that were already selected", async () => {
  const showDialog = vi.spyOn(utilsManager, 'showDialog')
  showDialog.mockResolvedValueOnce(['a.txt', 'b.txt']).mockRejectedValueOnce(new Error('No dialog'))
  const { expectAnswer } = ask({
    key: 'Dialog.select_file_box',
    file_type: '.',
    multiple_choice: true,
    default_path: 'D:',
  })
  await clickButton('Browse')
  await clickButton('Browse')
  await clickButton('Confirm')
  await expectAnswer({ out: 'a.txt,b.txt', result_button: 'confirm' })
  expect(showDialog).toHaveBeenLastCalledWith({
    file_type: 'file',
    filters: ['*'],
    defaultPath: 'D:',
    multiple: true,
  })
})

test("if the user's answer can't be delivered, the dialog shows an error and stays open", async () => {
  const { emitTo, closeWindow } = ask(question)
  const showError = vi.spyOn(message, 'error').mockImplementation(vi.fn())
  emitTo.mockRejectedValueOnce(new Error('No shell'))
  await clickButton('Yes')
  await expect.poll(() => showError).toHaveBeenCalledWith(expect.stringContaining('could not be delivered'))
  expect(closeWindow).not.toHaveBeenCalled()
  await clickButton('Yes')
  await expect.poll(() => closeWindow).toHaveBeenCalledOnce()
})

test("if a dropdown list is open, the list doesn't cover the Confirm button", async () => {
  ask({ key: 'Dialog.select_box', select_type: 'multi', options_title: 'Colour', options: ['red', 'blue'] })
  await page.getByRole('combobox').click()
  await expect.element(page.getByTitle('blue')).toBeVisible()
  const getRect = (target: Locator) => target.element().getBoundingClientRect()
  const gap = () =>
    getRect(page.getByRole('button', { name: 'Confirm' })).top - getRect(page.getByRole('combobox')).bottom
  await expect.poll(gap).toBeGreaterThan(2 * 32)
})

test('if a form is taller than the screen, the Confirm button is still visible', async () => {
  const { setWindowSize } = ask(
    createCustomDialog(...Array.from({ length: 20 }, () => createDialogControl('INPUT'))),
    500,
  )
  await expect.poll(() => setWindowSize.mock.lastCall?.[0]?.height).toBe(500)
  expect(page.getByRole('button', { name: 'Confirm' }).element().getBoundingClientRect().bottom).toBeLessThan(
    500,
  )
})

test.each([
  [600, undefined],
  [900, [-700, 600]],
])(
  'if a tall form opens at the y position %i, the form is placed at the top of its monitor',
  async (screenY, newPosition) => {
    vi.spyOn(screen, 'availTop', 'get').mockReturnValue(600)
    vi.spyOn(window, 'screenY', 'get').mockReturnValue(screenY)
    vi.spyOn(window, 'screenX', 'get').mockReturnValue(-700)
    const moveTo = vi.spyOn(windowManager, 'setLogicalWindowPosition')
    const { setWindowSize } = ask(
      createCustomDialog(...Array.from({ length: 20 }, () => createDialogControl('INPUT'))),
      500,
    )
    await expect.poll(() => setWindowSize.mock.lastCall?.[0]?.height).toBe(500)
    expect(moveTo.mock.lastCall).toEqual(newPosition)
  },
)

test.each([0, 19])(
  'if field %i of a long form has the first error, the form scrolls to this error',
  async (firstRequiredIndex) => {
    const controls: ReturnType<typeof createDialogControl>[] = []
    while (controls.length < 20) controls.push(createDialogControl('PATH_INPUT', controls))
    for (const control of controls.slice(firstRequiredIndex)) changeSetting(control, 'required', true)
    ask(createCustomDialog(...controls), 500)
    if (!firstRequiredIndex) page.getByRole('textbox').last().element().focus()
    await clickButton('Confirm')
    const firstError = page.getByText('cannot be empty').first()
    const buttons = page.getByRole('button', { name: 'Confirm' }).element().getBoundingClientRect()
    await expect.poll(() => firstError.element().getBoundingClientRect().top).toBeGreaterThan(50)
    await expect.poll(() => firstError.element().getBoundingClientRect().bottom).toBeLessThan(buttons.top)
  },
)
