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
  const sent = () => emitTo.mock.calls.map(([message]) => message?.data)
  const answered = (data: object) => expect.poll(sent).toEqual([{ reply_event_id: '7', data }])
  return { emitTo, closeWindow, setWindowSize, sent, answered }
}

const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
const designed = (...formList: ReturnType<typeof createDialogControl>[]) => ({
  key: 'Dialog.custom_box',
  design_interface: stringifyDesign({ ...parseDesign(''), formList }),
})
const question = { key: 'Dialog.message_box', button_type: 'yes_no_maybe', message_content: 'Go on?' }

test.each([
  ['a message', 'No', question, { out: 'no' }],
  ['a message', 'Close', question, { result_button: 'cancel' }],
  ['no design', 'Confirm', { key: 'Dialog.custom_box' }, { result_button: 'confirm' }],
  [
    'a text box',
    'Confirm',
    { key: 'Dialog.input_box', input_type: 'text' },
    { out: '', result_button: 'confirm' },
  ],
  ['a password', 'Cancel', { key: 'Dialog.input_box', default_input: 'secret' }, { result_button: 'cancel' }],
])('answers %s after %s', async (_name, button, asked, answer) => {
  const { answered, closeWindow } = ask(asked)
  await press(button)
  await answered(answer)
  expect(closeWindow).toHaveBeenCalledOnce()
})

test('a message can be answered by the keyboard alone, and not by what was typed before it came', async () => {
  enableTabNavigation()
  const { answered, sent } = ask(question)
  await expect.poll(() => document.activeElement?.textContent).toContain('Go on?')
  await userEvent.keyboard('{Enter} ')
  expect(sent()).toEqual([])
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}')
  await answered({ out: 'yes' })
})

test('what is typed takes the place of the proposed answer', async () => {
  const { answered } = ask({ key: 'Dialog.input_box', input_type: 'text', default_input: '500' })
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('250')
  await press('Confirm')
  await answered({ out: '250', result_button: 'confirm' })
})

test('a password box wants 4 to 16 characters', async () => {
  const { answered, sent } = ask({ key: 'Dialog.input_box', input_type: 'password', input_title: 'PIN' })
  for (const refused of ['', 'abc', 'x'.repeat(17)]) {
    await page.getByLabelText('PIN').fill(refused)
    await press('Confirm')
    await expect.element(page.getByText('PIN must be 4-16 characters')).toBeVisible()
  }
  expect(sent()).toEqual([])
  await page.getByLabelText('PIN').fill('abcd')
  await press('Confirm')
  await answered({ out: 'abcd', result_button: 'confirm' })
})

test('a required control must be filled in; an optional password need not', async () => {
  const boxes = createDialogControl('CHECKBOX_GROUP')
  changeSetting(boxes, 'required', true)
  const { answered } = ask(designed(createDialogControl('PASSWORD'), boxes, createDialogControl('TEXT_DESC')))
  await press('Confirm')
  await expect.element(page.getByText('Check boxes cannot be empty')).toBeVisible()
  await page.getByText('Option 1').click()
  await press('Confirm')
  await answered({ check_box_1: ['Option 1'], result_button: 'confirm' })
})

test.each([
  ['typed anew', '2098年12月28日9:30', '2098-12-28'],
  ['left empty', '{Delete}', ''],
])('what cannot be read as a date keeps the form open until it is %s', async (_, keys, expected) => {
  enableTabNavigation()
  const { answered, sent } = ask(designed(createDialogControl('DATEPICKER')))
  const date = page.getByRole('textbox')
  await date.click()
  await userEvent.keyboard('12-28')
  for (let count = 0; count < 2; count++) {
    await press('Confirm')
    await expect.element(page.getByText('"12-28" could not be used')).toBeVisible()
    await expect.element(date).toHaveValue('')
  }
  expect(sent()).toEqual([])
  while (document.activeElement !== date.element()) await userEvent.keyboard('{Shift>}{Tab}{/Shift}')
  await userEvent.keyboard(keys)
  await press('Confirm')
  await answered({ datepicker_box_1: expected, result_button: 'confirm' })
})

test('chosen files are joined, and stay when the next choice fails', async () => {
  const showDialog = vi.spyOn(utilsManager, 'showDialog')
  showDialog.mockResolvedValueOnce(['a.txt', 'b.txt']).mockRejectedValueOnce(new Error('No dialog'))
  const { answered } = ask({
    key: 'Dialog.select_file_box',
    file_type: '.',
    multiple_choice: true,
    default_path: 'D:',
  })
  await press('Browse')
  await press('Browse')
  await press('Confirm')
  await answered({ out: 'a.txt,b.txt', result_button: 'confirm' })
  expect(showDialog).toHaveBeenLastCalledWith({
    file_type: 'file',
    filters: ['*'],
    defaultPath: 'D:',
    multiple: true,
  })
})

test('the window stays until the answer is handed over', async () => {
  const { emitTo, closeWindow } = ask(question)
  const complaint = vi.spyOn(message, 'error').mockImplementation(vi.fn())
  emitTo.mockRejectedValueOnce(new Error('No shell'))
  await press('Yes')
  await expect.poll(() => complaint).toHaveBeenCalledWith(expect.stringContaining('could not be delivered'))
  expect(closeWindow).not.toHaveBeenCalled()
  await press('Yes')
  await expect.poll(() => closeWindow).toHaveBeenCalledOnce()
})

test('a list that stays open leaves the buttons free', async () => {
  ask({ key: 'Dialog.select_box', select_type: 'multi', options_title: 'Colour', options: ['red', 'blue'] })
  await page.getByRole('combobox').click()
  await expect.element(page.getByTitle('blue')).toBeVisible()
  const boxOf = (target: Locator) => target.element().getBoundingClientRect()
  const gap = () =>
    boxOf(page.getByRole('button', { name: 'Confirm' })).top - boxOf(page.getByRole('combobox')).bottom
  await expect.poll(gap).toBeGreaterThan(2 * 32)
})

test('a tall form ends with its buttons inside the work area', async () => {
  const { setWindowSize } = ask(
    designed(...Array.from({ length: 20 }, () => createDialogControl('INPUT'))),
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
])('a form that was dragged to another monitor stays there, with its top at %i', async (screenY, moved) => {
  vi.spyOn(screen, 'availTop', 'get').mockReturnValue(600)
  vi.spyOn(window, 'screenY', 'get').mockReturnValue(screenY)
  vi.spyOn(window, 'screenX', 'get').mockReturnValue(-700)
  const moveTo = vi.spyOn(windowManager, 'setLogicalWindowPosition')
  const { setWindowSize } = ask(
    designed(...Array.from({ length: 20 }, () => createDialogControl('INPUT'))),
    500,
  )
  await expect.poll(() => setWindowSize.mock.lastCall?.[0]?.height).toBe(500)
  expect(moveTo.mock.lastCall).toEqual(moved)
})

test.each([0, 19])('brings the first complaint of a long form into view, about control %i', async (place) => {
  const controls: ReturnType<typeof createDialogControl>[] = []
  while (controls.length < 20) controls.push(createDialogControl('PATH_INPUT', controls))
  for (const control of controls.slice(place)) changeSetting(control, 'required', true)
  ask(designed(...controls), 500)
  if (!place) page.getByRole('textbox').last().element().focus()
  await press('Confirm')
  const complaint = page.getByText('cannot be empty').first()
  const buttons = page.getByRole('button', { name: 'Confirm' }).element().getBoundingClientRect()
  await expect.poll(() => complaint.element().getBoundingClientRect().top).toBeGreaterThan(50)
  await expect.poll(() => complaint.element().getBoundingClientRect().bottom).toBeLessThan(buttons.top)
})
