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
  ['an expression with similar names', [piece('g_var', 'a+a_1+a值+a')], [piece('g_var', 'b$&+a_1+a值+b$&')]],
  [
    "an expression such as gv['name']",
    [piece('g_var', "gv['a'] + gv['a id']")],
    [piece('g_var', "gv['b$&'] + gv['a id']")],
  ],
  [
    "gv['name']['key'], but not in the key",
    [piece('g_var', "gv['a']['a']")],
    [piece('g_var', "gv['b$&']['a']")],
  ],
  ['Python code', [piece('python', 'gv["a"] + a')], [piece('python', 'gv["b$&"] + a')]],
  ['a Python f-string', [piece('python', `f"a {gv['a']}"`)], [piece('python', `f"a {gv['b$&']}"`)]],
  ['a value of the type "var"', [piece('var', "gv['a']")], [piece('var', "gv['b$&']")]],
  ['a table', table('a'), table('b$&')],
  ['the JSON text of a table', JSON.stringify(table('a')), JSON.stringify(table('b$&'))],
])('if a global variable is renamed, its name also changes in %s', (_, before, after) => {
  expect(rename(nodeWith(before))).toEqual(nodeWith(after))
})

test.each<[FormValue]>([
  ['a'],
  [[piece('g_var', 'a id')]],
  [[piece('other', 'a'), piece('p_var', 'a'), piece('var', 'a')]],
  [[piece('other', JSON.stringify(table('a')))]],
  [JSON.stringify(table('ab'), null, 2)],
])('if the global variable "a" is renamed, the parameter value %j stays unchanged', (value) => {
  const node = nodeWith(value)
  expect(rename(node)).toBe(node)
})

test.each<[ValueItem['type'], string, string, boolean]>([
  ['python', "a + f(a=a).a + len('a\\' a') + gv['a']", "b + f(a=b).a + len('a\\' a') + gv['a']", false],
  ['python', 'f"a {a!r:>{a}} {{a}} {len(a)}" + "{a}"', 'f"a {b!r:>{b}} {{a}} {len(b)}" + "{a}"', false],
  ['python', 'f"""the "a"\n{a}""" + """a "a" {a}""" + a', 'f"""the "a"\n{b}""" + """a "a" {a}""" + b', false],
  ['p_var', "a['a']", "b['a']", false],
  ['var', 'a', 'b', true],
  ['var', 'a', 'a', false],
  ['other', 'a', 'a', true],
])(
  'if parameter a is renamed to b, a value (type: %s, text: %s) is saved as %s (an action sets a: %s)',
  (type, before, after, isSetByRow) => {
    const change = createVariableReferenceUpdater({
      varType: 'p_var',
      varName: 'a',
      newVarName: 'b',
      isSetByRow,
    })
    expect(change(nodeWith([piece(type, before)]))).toEqual(nodeWith([piece(type, after)]))
  },
)

test('if a global variable with a colon in its name is renamed, its name also changes in f-strings', () => {
  const change = createVariableReferenceUpdater({
    varType: 'g_var',
    varName: 'Total: net',
    newVarName: 'Net',
  })
  expect(change(nodeWith([piece('python', `f"{gv['Total: net']:.2f}"`)]))).toEqual(
    nodeWith([piece('python', `f"{gv['Net']:.2f}"`)]),
  )
})

test('if a global variable is deleted, its references are removed, except in Python code', () => {
  const remove = createVariableReferenceUpdater({ varType: 'g_var', varName: 'a' })
  const uses = [piece('g_var', 'a'), piece('g_var', "gv['a'].upper()")]
  expect(remove(nodeWith([piece('other', 'a'), ...uses, piece('python', "gv['a']")]))).toEqual(
    nodeWith([piece('other', 'a'), piece('python', "gv['a']")]),
  )
})

test('if the result of a pasted action gets a new name, the other pasted actions use this name', () => {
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
  ['"total = total + x" keeps the name total', [['total + x', 'total']], ['total']],
  [
    '"total = 0, total = total + x" gets a new name',
    [
      ['0', 'total'],
      ['total + x', 'total'],
    ],
    ['res_1', 'res_1'],
  ],
  [
    '"sum = total + x, total = 0" gets a new name only for sum',
    [
      ['total + x', 'sum'],
      ['0', 'total'],
    ],
    ['res_1', 'total'],
  ],
])(
  'pasted actions get new variable names, unless they read a variable before setting it: %s',
  (_, rows, results) => {
    const copied = rows.map(([input = '', result]) => nodeWith([piece('python', input)], result))
    const pasted = copyNodesForPasting(copied, copied, [])
    expect(pasted.map(({ outputList }) => getValueItems(outputList?.[0]?.value)[0]?.value)).toEqual(results)
  },
)
