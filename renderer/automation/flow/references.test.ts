import { beforeAll, expect, test } from 'vitest'
import type { FormValue, ValueItem } from '@/api/console/atoms'
import { setUpLanguages } from '@/foundation/i18n/i18n'
import type { SavedNode } from './flow-node'
import { getValueItems } from './form-value'
import { copyNodesForPasting } from './pasted-nodes'
import { createVariableReferenceUpdater } from './references'

beforeAll(setUpLanguages)

const piece = (type: ValueItem['type'], value: string): ValueItem => ({ type, value })
const table = (name: string) => [
  { varName: 'a', varValue: { rpa: 'special', value: [piece('g_var', name)] } },
]

const nodeWith = (input: FormValue, result?: string): SavedNode => ({
  key: 'A',
  version: 1,
  id: 'bh1',
  alias: 'a',
  inputList: [{ key: 'a', value: input }],
  outputList: result ? [{ key: 'res', value: [piece('var', result)] }] : [],
})

const rename = createVariableReferenceUpdater({
  varType: 'g_var',
  varName: 'a',
  newVarName: 'b$&',
  otherNames: ['a id'],
})

test.each<[string, FormValue, FormValue]>([
  ['a longer text', [piece('g_var', 'a+a_1+a值+a')], [piece('g_var', 'b$&+a_1+a值+b$&')]],
  ['a look-up', [piece('g_var', "gv['a'] + gv['a id']")], [piece('g_var', "gv['b$&'] + gv['a id']")]],
  ['a look-up with a key of that name', [piece('g_var', "gv['a']['a']")], [piece('g_var', "gv['b$&']['a']")]],
  ['an expression', [piece('python', 'gv["a"] + a')], [piece('python', 'gv["b$&"] + a')]],
  ['a formatted text', [piece('python', `f"a {gv['a']}"`)], [piece('python', `f"a {gv['b$&']}"`)]],
  ['a result', [piece('var', "gv['a']")], [piece('var', "gv['b$&']")]],
  ['a table', table('a'), table('b$&')],
  ['a table in JSON', JSON.stringify(table('a')), JSON.stringify(table('b$&'))],
])('renaming reaches a use in %s', (_, before, after) => {
  expect(rename(nodeWith(before))).toEqual(nodeWith(after))
})

test.each<[FormValue]>([
  ['a'],
  [[piece('g_var', 'a id')]],
  [[piece('other', 'a'), piece('p_var', 'a'), piece('var', 'a')]],
  [[piece('other', JSON.stringify(table('a')))]],
  [JSON.stringify(table('ab'), null, 2)],
])('renaming leaves %j alone', (value) => {
  const node = nodeWith(value)
  expect(rename(node)).toBe(node)
})

test.each<[ValueItem['type'], string, boolean, string]>([
  ['python', "a + f(a=a).a + len('a\\' a') + gv['a']", false, "b + f(a=b).a + len('a\\' a') + gv['a']"],
  ['python', 'f"a {a!r:>{a}} {{a}} {len(a)}" + "{a}"', false, 'f"a {b!r:>{b}} {{a}} {len(b)}" + "{a}"'],
  ['python', 'f"""the "a"\n{a}""" + """a "a" {a}""" + a', false, 'f"""the "a"\n{b}""" + """a "a" {a}""" + b'],
  ['p_var', "a['a']", false, "b['a']"],
  ['var', 'a', true, 'b'],
  ['var', 'a', false, 'a'],
  ['other', 'a', true, 'a'],
])('renaming a parameter in the %s piece %s (set by a row: %s)', (type, before, isSetByRow, after) => {
  const change = createVariableReferenceUpdater({
    varType: 'p_var',
    varName: 'a',
    newVarName: 'b',
    isSetByRow,
  })
  expect(change(nodeWith([piece(type, before)]))).toEqual(nodeWith([piece(type, after)]))
})

test('renaming reaches a formatted text where the name has a colon', () => {
  const change = createVariableReferenceUpdater({
    varType: 'g_var',
    varName: 'Total: net',
    newVarName: 'Net',
  })
  expect(change(nodeWith([piece('python', `f"{gv['Total: net']:.2f}"`)]))).toEqual(
    nodeWith([piece('python', `f"{gv['Net']:.2f}"`)]),
  )
})

test('deleting takes the uses out of a text', () => {
  const remove = createVariableReferenceUpdater({ varType: 'g_var', varName: 'a' })
  const uses = [piece('g_var', 'a'), piece('g_var', "gv['a'].upper()")]
  expect(remove(nodeWith([piece('other', 'a'), ...uses, piece('python', "gv['a']")]))).toEqual(
    nodeWith([piece('other', 'a'), piece('python', "gv['a']")]),
  )
})

test('pasted nodes read their own results, and literal text stays', () => {
  const reading = (name: string) => [
    piece('var', name),
    piece('var', `${name}[0].res_1`),
    piece('python', `${name} + len(${name}['res_1']) + f"res_1 {${name}}" + res_10`),
    piece('other', 'res_1'),
  ]
  const copied = [nodeWith('', 'res_1'), nodeWith(reading('res_1'), 'total')]
  const [first, second] = copyNodesForPasting(copied, copied, ['total'])
  expect(first?.outputList).toEqual(nodeWith('', 'res_2').outputList)
  expect({ ...second, id: 'bh1' }).toEqual(nodeWith(reading('res_2'), 'total'))
  expect(new Set([first?.id, second?.id, 'bh1']).size).toBe(3)
})

test.each<[string, (string | undefined)[][], string[]]>([
  ['adds to a sum', [['total + x', 'total']], ['total']],
  [
    'starts the sum that it adds to',
    [
      ['0', 'total'],
      ['total + x', 'total'],
    ],
    ['res_1', 'res_1'],
  ],
  [
    'adds to a sum that a loop starts anew below',
    [
      ['total + x', 'sum'],
      ['0', 'total'],
    ],
    ['res_1', 'total'],
  ],
])('a copy that %s reads what is set', (_, rows, results) => {
  const copied = rows.map(([input = '', result]) => nodeWith([piece('python', input)], result))
  const pasted = copyNodesForPasting(copied, copied, [])
  expect(pasted.map(({ outputList }) => getValueItems(outputList?.[0]?.value)[0]?.value)).toEqual(results)
})
