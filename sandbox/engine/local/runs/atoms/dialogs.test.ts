/*
 * Checks which options the dialog and chat actions pass to their windows, and what the robot
 * stores from the answers. Each case runs a small flow through `runWithAnswer` on one shared
 * engine, answers the window that opens, and compares both the window and the printed output. The
 * variable `who` shows that variables are resolved before a window gets them.
 */
import { expect, test } from 'vitest'
import { node, pieces, print, variable } from '../../../samples/flow-builder'
import type { SavedNode } from '../../../state/saved-flow'
import { startTestEngine } from '../../../test-engine'
import { startRun, storeRobot } from '../../../test-robots'

const engine = await startTestEngine()
const userName = variable('who')
/**
 * The mark `special` makes the dialog code evaluate a form setting. Settings without it, such as
 * `required` below, are passed on as they are.
 */
const createSpecialValue = (...parts: unknown[]) => ({ rpa: 'special', value: pieces(parts) })
const CANCEL = { result_button: 'cancel' }

/**
 * The question has to store its result under `x`, which the last step prints. The brackets keep an
 * empty result visible, as `<>`.
 */
async function runWithAnswer(question: SavedNode, answer: unknown) {
  const flow = [
    node('Data.set_variable', { variable: 'who', value: '李&#' }),
    question,
    print('<', variable('x'), '>'),
  ]
  const run = await startRun(engine, (await storeRobot(engine, question.id, flow)).robotId)
  // The action waits for its window, so the answer has to be given before waiting for the end of
  // the run.
  const window = await run.answer(answer)
  await run.end()
  return { window, printed: run.printed().join() }
}

// Each case lists the action, its parameters, the expected window options, the answer of the
// window and the printed text. A cancelled input box stores null and prints nothing, whereas a
// message box stores `cancel`. The password is printed as asterisks because the action registers
// it as a secret. Choosing a folder turns `multiple_choice` off, as only files can be chosen in
// numbers.
test.each<[string, Record<string, unknown>, object, unknown, string]>([
  [
    'Dialog.input_box',
    { default_input_text: userName, answer: 'x' },
    { default_input: '李&#', outputkey: 'answer' },
    { answer: '7' },
    '<7>',
  ],
  ['Dialog.input_box', { answer: 'x' }, { input_type: 'text' }, CANCEL, '<>'],
  [
    'Dialog.input_box',
    { input_type: 'pwd', answer: 'x' },
    { input_type: 'pwd' },
    { answer: 'hunter2' },
    '<******>',
  ],
  [
    'Dialog.message_box',
    { message_content: ['Hi ', userName], button: 'x' },
    { message_content: 'Hi 李&#' },
    { answer: 'yes' },
    '<yes>',
  ],
  ['Dialog.message_box', { button: 'x' }, { button_type: 'confirm' }, CANCEL, '<cancel>'],
  [
    'Dialog.select_box',
    { options: [{ rId: 'a', value: createSpecialValue(userName) }], choice: 'x' },
    { options: [{ value: '李&#' }] },
    { answer: ['李&#'] },
    '<["李&#"]>',
  ],
  [
    'Dialog.select_time_box',
    { time_format: 'YYYY/MM/DD', default_time: '2026-03-05 00:00:00', chosen_time: 'x' },
    { default_time: '2026/03/05', default_time_range: [] },
    { answer: '2026/03/06' },
    '<2026/03/06>',
  ],
  [
    'Dialog.select_file_box',
    { open_type: 'folder', multiple_choice: true, chosen_path: 'x' },
    { box_title_folder: '选择文件夹', multiple_choice: false },
    { answer: '/a' },
    '</a>',
  ],
])(
  'the action %s with the parameters %j opens a dialog with the options %j',
  async (key, values, option, answer, printed) => {
    // Only the listed options are compared, so a window may have more of them.
    expect(await runWithAnswer(node(key, values), answer)).toMatchObject({
      window: { name: 'userform', option: { key, ...option } },
      printed,
    })
  },
)

// An empty answer still has to become a list, so that the robot can loop over it.
test.each([
  ['[{"query":"q"}]', '<[{"query":"q"}]>'],
  ['', '<[]>'],
])('if the chat window of a robot returns %j, the robot prints %s', async (answer, printed) => {
  // The node sets no `max_turns`, so the expected 20 is a default, while the action itself always
  // sends `is_save`.
  expect(await runWithAnswer(node('ChatAI.chat', { title: userName, chat: 'x' }), answer)).toMatchObject({
    window: { name: 'multichat', params: { title: '李&#', is_save: '1', max_turns: '20' } },
    printed,
  })
})

test('the result of a custom form also contains the fields that the user has left empty', async () => {
  // Only the settings named in `configKeys` reach the window, so each field has to list all that
  // it uses.
  const formList = [
    {
      dialogFormType: 'INPUT',
      configKeys: ['defaultValue', 'bind', 'required'],
      defaultValue: createSpecialValue(userName),
      bind: createSpecialValue('name'),
      required: { value: false },
    },
    {
      dialogFormType: 'CHECKBOX_GROUP',
      configKeys: ['options', 'defaultValue', 'bind'],
      options: { value: [{ rId: 'a', value: createSpecialValue('A') }] },
      defaultValue: { value: ['a'], default: [] },
      bind: createSpecialValue('ticks'),
    },
  ]
  // The design is JSON text both in the node and in the window options, hence the parsing below.
  const form = node('Dialog.custom_box', { design_interface: JSON.stringify({ formList }), form: 'x' })
  const { window, printed } = await runWithAnswer(form, { name: 'N', result_button: 'confirm' })
  // Options keep their `rId` when their texts are resolved, because the default `a` of the
  // checkboxes refers to it.
  expect(JSON.parse(Object(window.option).design_interface).formList).toMatchObject([
    { defaultValue: { value: '李&#' }, bind: { value: 'name' }, required: { value: false } },
    { options: { value: [{ rId: 'a', value: 'A' }] }, defaultValue: { value: ['a'] } },
  ])
  // The answer has no `ticks`. A checkbox group then gets an empty list, where an input field
  // would get an empty text.
  expect(printed).toBe('<{"result_button":"confirm","name":"N","ticks":[]}>')
})
