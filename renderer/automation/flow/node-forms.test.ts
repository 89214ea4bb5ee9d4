import { beforeAll, expect, test } from 'vitest'
import type { AtomDefinition, FormItem, FormValue } from '@/api/console/atoms'
import { setUpLanguages } from '@/foundation/i18n/i18n'
import { componentParamToFormItem } from './component-definition'
import { dialogPreviewOption } from './dialog-preview'
import type { SavedNode } from './flow-node'
import { checkLimitLength, collectNodeErrors, renderValueText } from './form-value'
import { createFlowNode, rebuildOutputs } from './node-creation'
import { parseProcessJson, toEditorNode, toSavedNode } from './node-forms'

beforeAll(setUpLanguages)

const text = (value: string) => [{ type: 'other' as const, value }]
const variable = (value: string) => [{ type: 'var' as const, value }]

const definition: AtomDefinition = {
  key: 'Web.read',
  version: 4,
  title: 'Read',
  inputList: [
    { key: 'choice', default: 'default' },
    { key: 'browser', types: 'Browser', formType: { type: 'INPUT_VARIABLE' } },
    { key: 'timeout', level: 'advanced', formType: { type: 'INPUT' }, default: 10 },
  ],
  outputList: [
    { key: 'res', formType: { type: 'RESULT' } },
    { key: 'count', formType: { type: 'RESULT' } },
  ],
}
const common: FormItem[] = [
  { key: '__res_print__', default: false },
  { key: '__skip_err__', default: 'exit' },
]
const saved: SavedNode = { key: 'Web.read', version: 3, id: 'bh1', alias: 'Mine' }

test.each<[FormValue]>([
  [false],
  [0],
  [''],
  [[]],
  [['red', 'blue']],
  [[{ varName: 'a', varValue: { rpa: 'special', value: text('1') } }]],
  [[{ type: 'element', value: 'Button', data: '7' }]],
])(
  'if a parameter of an action has the saved value %j, loading and saving the action keeps this value',
  (value) => {
    const inputList = [{ key: 'choice', value }]
    expect(toSavedNode(toEditorNode({ ...saved, inputList }, definition, common)).inputList?.[0]).toEqual(
      inputList[0],
    )
  },
)

test('if parameters are missing in a saved action, toEditorNode adds their default values', () => {
  const node = {
    ...saved,
    disabled: false,
    breakpoint: true,
    outputList: [{ key: 'old', value: variable('x') }],
  }
  expect(toSavedNode(toEditorNode(node, definition, common))).toStrictEqual({
    ...saved,
    version: 4,
    inputList: [
      { key: 'choice', value: 'default' },
      { key: 'browser', value: '' },
    ],
    outputList: [
      { key: 'res', value: variable('x') },
      { key: 'count', value: variable('_') },
    ],
    advanced: [{ key: 'timeout', value: 10 }],
    exception: [{ key: '__skip_err__', value: 'exit' }],
    breakpoint: true,
  })
})

test("the results of a new action are stored in variables with names that aren't used yet", () => {
  const point = { common, names: new Set(['res_1', 'res_3']), nearestVariableOf: () => variable('web')[0] }
  expect(toSavedNode(createFlowNode(definition, point))).toMatchObject({
    id: expect.stringMatching(/^bh\d+$/),
    inputList: [{ value: 'default' }, { value: variable('web') }],
    outputList: [{ value: variable('res_2') }, { value: variable('count_1') }],
    advanced: [{ value: text('10') }, { key: '__res_print__', value: false }],
  })
  expect(createFlowNode(definition, point).outputList[0]?.value).toEqual(variable('res_4'))
})

test('if the definition of an action changes, rebuildOutputs keeps the variables of existing outputs', () => {
  const { outputList } = rebuildOutputs(definition, [{ key: 'count', value: variable('res_1') }], {
    common,
    names: new Set(),
  })
  expect(outputList?.map(({ value }) => value)).toEqual([variable('res_2'), variable('res_1')])
})

test.each(['{', '{}', 'null', '[1]', '[{"key":"A"}]', '[{"key":"A","id":"1","inputList":[null]}]'])(
  'parseProcessJson returns undefined for the invalid text %s',
  (json) => expect(parseProcessJson(json)).toBeUndefined(),
)

test.each<[Partial<FormItem>, number]>([
  [{ value: [...text(''), ...variable('')] }, 1],
  [{ value: [] }, 1],
  [{ value: false }, 0],
  [{ value: ['a'] }, 0],
  [{ value: '', dynamics: [], show: false }, 0],
  [{ value: '', dynamics: [], show: true }, 1],
])(
  'for a required parameter with the fields %j, collectNodeErrors finds this number of errors: %i',
  (item, count) => {
    expect(
      collectNodeErrors({ inputList: [{ key: 'a', required: true, ...item }], outputList: [] }),
    ).toHaveLength(count)
  },
)

test.each([
  [['-1', 10], '', true],
  [[1, 10], '', true],
  [['-1', 10], '12345678901', false],
  [[2, 5], '1', false],
  [[2, '-1'], '123456', true],
  [['-1', 1], 'any', true],
])(
  'for the length limits %j (-1 and 1 = no limit) and the text "%s", checkLimitLength returns %s',
  (limitLength, value, fits) => {
    expect(checkLimitLength({ key: 'a', limitLength, value: text(value) })).toBe(fits)
  },
)

test('renderValueText shows the value of a variable, or its name if no value is stored', () => {
  const value = [...variable('a'), ...text('a'), ...variable('b')]
  expect(renderValueText(value, [{ varName: 'a', varValue: 'x' }])).toBe('xab')
})

test.each([
  ['abc', text('abc')],
  ['[]', text('[]')],
  [JSON.stringify(variable('a')), variable('a')],
])(
  'componentParamToFormItem converts the stored text %s to a list of texts and variables',
  (varValue, pieces) => {
    const parameter = { varName: 'p', varDirection: 0, varType: 'Str', varDescribe: '', varValue } as const
    expect(componentParamToFormItem(parameter).value).toEqual(pieces)
  },
)

test.each([
  [
    'Dialog.input_box',
    { input_type: 'pwd', default_input_pwd: text('a') },
    { dialogFormType: 'PASSWORD', defaultValue: text('a') },
  ],
  ['Dialog.select_file_box', {}, { isMultiple: true }],
  ['Dialog.select_file_box', { multiple_choice: false }, { isMultiple: false }],
])('if the action %s has the parameters %j, the preview of its dialog contains %j', (key, values, item) => {
  const inputList = Object.entries(values).map(([name, value]) => ({ key: name, value }))
  expect(dialogPreviewOption({ key, inputList }, [])?.itemList[0]).toMatchObject(item)
})
