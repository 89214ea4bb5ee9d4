import { describe, expect, test } from 'vitest'
import {
  dialogControlCatalogue,
  createDialogControl,
  nextBindNumber,
  migrateStoredControl,
} from './catalogue'
import { parseDesign, stringifyDesign, type DesignedKind, type DialogControl } from './design'
import { designToRuntimeForm } from './design-forms'
import { changeSetting } from './link-rules'
import { dialogResultFields } from './result-fields'
import { toPlainText } from './runtime-form'
import { createOption } from './settings'

function set(control: DialogControl, values: Partial<Record<keyof DialogControl, unknown>>): DialogControl {
  for (const name of control.configKeys) if (name in values) changeSetting(control, name, values[name])
  return control
}
const pieces = (value: string) => [{ type: 'other', value }]
const stored = (...formList: DialogControl[]) => stringifyDesign({ ...parseDesign(''), formList })
const [red, green, blue] = [createOption('red'), createOption('green'), createOption('blue')]
const choice = (kind: DesignedKind, defaultValue: unknown) =>
  set(createDialogControl(kind), { options: [red, green, blue], defaultValue })

test.each([
  [[], 1],
  [['input_box_1', 'input_box_3'], 4],
  [['input_box_name'], 1],
  [['path_input_box_2'], 1],
])('after the result names %j a text box gets the number %i', (names, number) => {
  const controls = names.map((name) => set(createDialogControl('INPUT'), { bind: pieces(name) }))
  expect(nextBindNumber(controls, 'input_box')).toBe(number)
})

test('a design is read back as it was written, also when wrapped; anything else is an empty one', () => {
  const formList = dialogControlCatalogue()
  set(formList[1]!, { required: true })
  const text = stored(...formList)
  expect(parseDesign(text)).toMatchObject({
    table_required: true,
    formList: JSON.parse(JSON.stringify(formList)),
  })
  expect(parseDesign(`{"rpa":"special","value":${text}}`)).toEqual(parseDesign(text))
  for (const broken of ['', '{', 'null', '7', '{"formList":[null]}']) {
    expect(stringifyDesign(parseDesign(broken))).toBe('')
  }
})

describe('settings that depend on others', () => {
  test("a file chooser keeps its author's texts until it is to choose something else", () => {
    const chooser = set(createDialogControl('PATH_INPUT'), { label: pieces('发票'), filter: '.txt' })
    expect([toPlainText(chooser.label?.value), chooser.filter?.value]).toEqual(['发票', '.txt'])

    set(chooser, { selectType: 'folder' })
    expect([toPlainText(chooser.label?.value), chooser.filter]).toEqual(['Folder chooser', undefined])
    expect(chooser.configKeys).not.toContain('filter')

    const reopened = migrateStoredControl(set(chooser, { label: pieces('归档') }))
    expect(reopened).toEqual(chooser)
    expect(set(reopened, { selectType: 'file' }).filter?.value).toBe('*')
  })

  test('a removed option is no default any longer', () => {
    const options = [red, blue]
    expect(set(choice('RADIO_GROUP', green.rId), { options }).defaultValue?.value).toBe('')
    const several = choice('MULTI_SELECT', [blue.rId, green.rId, red.rId])
    expect(set(several, { options }).defaultValue?.value).toEqual([blue.rId, red.rId])
  })
})

test('a running dialog starts with texts where its design has ids, and with times in their format', () => {
  const design_interface = stored(
    choice('RADIO_GROUP', green.rId),
    choice('SINGLE_SELECT', ''),
    choice('CHECKBOX_GROUP', [blue.rId, red.rId]),
    set(createDialogControl('DATEPICKER'), { format: 'YYYY/MM/DD', defaultValue: '2024-03-05 10:20:30' }),
    set(createDialogControl('PATH_INPUT'), { defaultPath: 'D:\\in' }),
    set(createDialogControl('INPUT'), { defaultValue: '' }),
    createDialogControl('TEXT_DESC'),
  )
  expect(JSON.parse(JSON.stringify(designToRuntimeForm({ design_interface }).formModel))).toEqual({
    radio_box_1: 'green',
    check_box_1: ['blue', 'red'],
    datepicker_box_1: '2024/03/05',
    path_input_box_1: 'D:\\in',
  })
})

test('the designer opens a design whose settings are bare values', () => {
  const whole = [
    set(createDialogControl('INPUT'), {
      label: pieces('Customer'),
      defaultValue: pieces('Ann'),
      required: true,
    }),
    choice('CHECKBOX_GROUP', [blue.rId]),
    createDialogControl('TEXT_DESC'),
  ]
  const bare = whole.map((control) => {
    const values = control.configKeys.map((name) => {
      const setting = control[name]
      return [name, setting?.rpa ? toPlainText(setting.value) : setting?.value]
    })
    return { ...control, ...Object.fromEntries(values) }
  })
  expect(parseDesign(stored(...bare)).formList.map(migrateStoredControl)).toEqual(whole)
})

test.each(['INPUT', 'PATH_INPUT'] as const)(
  'a setting that %s has elsewhere stays when the design is edited here',
  (kind) => {
    const control = createDialogControl(kind)
    const pattern = { title: 'Pattern', formType: { type: 'INPUT' }, value: pieces('[A-Z]+') }
    const foreign = JSON.stringify({ ...control, configKeys: [...control.configKeys, 'pattern'], pattern })
    const [edited] = parseDesign(`{"formList":[${foreign}]}`).formList.map(migrateStoredControl)
    set(edited!, { selectType: 'folder', required: true })
    const written = JSON.parse(stored(edited!)).formList[0]
    expect([written.pattern, written.configKeys.at(-1)]).toEqual([pattern, 'pattern'])
  },
)

test("a dialog's result has the pressed button and a field for each control that answers", () => {
  const dialogResult = stored(
    createDialogControl('CHECKBOX_GROUP'),
    createDialogControl('TEXT_DESC'),
    createDialogControl('PASSWORD'),
  )
  expect(dialogResultFields({ dialogResult }).map(({ useSrc, resType }) => [useSrc, resType])).toEqual([
    ['@{self:self}.result_button', 'Str'],
    ['@{self:self}.check_box_1', 'List'],
    ['@{self:self}.password_box_1', 'Str'],
  ])
})
