/*
 * Checks the life of a dialog design: controls are created from the catalogue, changed, stored as
 * JSON text, parsed, migrated and finally converted to the form of a running robot. The helpers
 * build controls through `changeSetting`, so that linked settings are updated as they are for a
 * user's change. Expected labels such as `Folder chooser` are English, so the tests depend on the
 * language in which they run.
 */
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

/**
 * Changes the control in place and returns the same object, so callers that keep a reference see
 * the changes too.
 */
function changeSettings(
  control: DialogControl,
  values: Partial<Record<keyof DialogControl, unknown>>,
): DialogControl {
  // The order of `configKeys` decides which setting changes first, not the order in `values`.
  // Names that the control doesn't have are skipped silently.
  for (const name of control.configKeys) if (name in values) changeSetting(control, name, values[name])
  return control
}
const createText = (value: string) => [{ type: 'other', value }]
const stringifyControls = (...formList: DialogControl[]) => stringifyDesign({ ...parseDesign(''), formList })
const [red, green, blue] = [createOption('red'), createOption('green'), createOption('blue')]
/**
 * The catalogue lists `options` before `defaultValue`, so the options already exist when the
 * default value refers to their ids.
 */
const createChoice = (kind: DesignedKind, defaultValue: unknown) =>
  changeSettings(createDialogControl(kind), { options: [red, green, blue], defaultValue })

// Gaps aren't filled: 1 and 3 lead to 4. `path_input_box_2` also contains `input_box`, but
// removing `input_box_` leaves `path_2`, which isn't a number, so the name is ignored.
test.each([
  [[], 1],
  [['input_box_1', 'input_box_3'], 4],
  [['input_box_name'], 1],
  [['path_input_box_2'], 1],
])(
  'if the controls of a dialog are named %j, the next name for a text box is input_box_%i',
  (names, number) => {
    const controls = names.map((name) =>
      changeSettings(createDialogControl('INPUT'), { bind: createText(name) }),
    )
    expect(nextBindNumber(controls, 'input_box')).toBe(number)
  },
)

test('parseDesign returns the saved dialog controls, or no controls if the saved text is invalid', () => {
  const formList = dialogControlCatalogue()
  // One required control is enough for `stringifyDesign` to set `table_required` to true.
  changeSettings(formList[1]!, { required: true })
  const text = stringifyControls(...formList)
  expect(parseDesign(text)).toMatchObject({
    table_required: true,
    formList: JSON.parse(JSON.stringify(formList)),
  })
  expect(parseDesign(`{"rpa":"special","value":${text}}`)).toEqual(parseDesign(text))
  // The last text is valid JSON, but its only entry isn't a control and is filtered out. A design
  // without controls is stored as an empty text.
  for (const invalidDesign of ['', '{', 'null', '7', '{"formList":[null]}']) {
    expect(stringifyDesign(parseDesign(invalidDesign))).toBe('')
  }
})

describe('settings of a dialog control that depend on each other', () => {
  test('if a file chooser becomes a folder chooser, its label is reset and its filter is removed', () => {
    const chooser = changeSettings(createDialogControl('PATH_INPUT'), {
      label: createText('发票'),
      filter: '.txt',
    })
    expect([toPlainText(chooser.label?.value), chooser.filter?.value]).toEqual(['发票', '.txt'])

    changeSettings(chooser, { selectType: 'folder' })
    expect([toPlainText(chooser.label?.value), chooser.filter]).toEqual(['Folder chooser', undefined])
    expect(chooser.configKeys).not.toContain('filter')

    // `chooser` itself gets the new label here, so the next line compares the migrated copy with
    // it. The label must survive although the migration applies `selectType` again, which resets
    // labels.
    const reopened = migrateStoredControl(changeSettings(chooser, { label: createText('归档') }))
    expect(reopened).toEqual(chooser)
    // The filter returns with its initial value, because the earlier `.txt` was dropped together
    // with the setting.
    expect(changeSettings(reopened, { selectType: 'file' }).filter?.value).toBe('*')
  })

  test('if an option of a dialog control is deleted, its default value no longer contains the option', () => {
    const options = [red, blue]
    expect(changeSettings(createChoice('RADIO_GROUP', green.rId), { options }).defaultValue?.value).toBe('')
    // The remaining ids keep the order of the default value, not that of the options.
    const multiSelect = createChoice('MULTI_SELECT', [blue.rId, green.rId, red.rId])
    expect(changeSettings(multiSelect, { options }).defaultValue?.value).toEqual([blue.rId, red.rId])
  })
})

test('designToRuntimeForm converts the ids of preselected radio buttons and checkboxes to their texts', () => {
  // The single select and the text box have empty defaults, so their values are undefined and JSON
  // drops them. The static text has no `bind` and never gets an entry. Every name ends in 1,
  // because each control is created without knowing the others.
  const design_interface = stringifyControls(
    createChoice('RADIO_GROUP', green.rId),
    createChoice('SINGLE_SELECT', ''),
    createChoice('CHECKBOX_GROUP', [blue.rId, red.rId]),
    changeSettings(createDialogControl('DATEPICKER'), {
      format: 'YYYY/MM/DD',
      defaultValue: '2024-03-05 10:20:30',
    }),
    changeSettings(createDialogControl('PATH_INPUT'), { defaultPath: 'D:\\in' }),
    changeSettings(createDialogControl('INPUT'), { defaultValue: '' }),
    createDialogControl('TEXT_DESC'),
  )
  expect(JSON.parse(JSON.stringify(designToRuntimeForm({ design_interface }).formModel))).toEqual({
    radio_box_1: 'green',
    check_box_1: ['blue', 'red'],
    datepicker_box_1: '2024/03/05',
    path_input_box_1: 'D:\\in',
  })
})

test('migrateStoredControl adds missing titles and field types to the settings of a dialog control', () => {
  const completeControls = [
    changeSettings(createDialogControl('INPUT'), {
      label: createText('Customer'),
      defaultValue: createText('Ann'),
      required: true,
    }),
    createChoice('CHECKBOX_GROUP', [blue.rId]),
    createDialogControl('TEXT_DESC'),
  ]
  // Imitates engines that send bare values: settings marked with `rpa` become plain text, and the
  // others keep only their value. `configKeys` stays, since parsing needs it to find the settings
  // to restore.
  const controlsWithValuesOnly = completeControls.map((control) => {
    const values = control.configKeys.map((name) => {
      const setting = control[name]
      return [name, setting?.rpa ? toPlainText(setting.value) : setting?.value]
    })
    return { ...control, ...Object.fromEntries(values) }
  })
  expect(
    parseDesign(stringifyControls(...controlsWithValuesOnly)).formList.map(migrateStoredControl),
  ).toEqual(completeControls)
})

test.each(['INPUT', 'PATH_INPUT'] as const)(
  'if a dialog control (%s) has an unknown setting, this setting is kept when the control is edited',
  (kind) => {
    const control = createDialogControl(kind)
    const pattern = { title: 'Pattern', formType: { type: 'INPUT' }, value: createText('[A-Z]+') }
    const storedControl = JSON.stringify({
      ...control,
      configKeys: [...control.configKeys, 'pattern'],
      pattern,
    })
    const [edited] = parseDesign(`{"formList":[${storedControl}]}`).formList.map(migrateStoredControl)
    // Only the file chooser has `selectType`, so the text box just becomes required. For the file
    // chooser, this also shows that updating linked settings leaves the unknown one alone.
    changeSettings(edited!, { selectType: 'folder', required: true })
    const savedControl = JSON.parse(stringifyControls(edited!)).formList[0]
    // The migration puts the current settings first and appends those found only in the stored
    // control, so `pattern` comes last.
    expect([savedControl.pattern, savedControl.configKeys.at(-1)]).toEqual([pattern, 'pattern'])
  },
)

test('dialogResultFields returns the pressed button and all input controls, but no static texts', () => {
  const dialogResult = stringifyControls(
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
