/*
 * Checks which variables the list offers for a tab and a variable type, which row is named as the
 * definition, and how a function pattern becomes a Python expression. The first two groups share
 * one offer, built from a small table of names and types.
 */
import { expect, test } from 'vitest'
import type { AvailableVariables } from '../available-variables'
import { describeDefinition, getOfferedVariables, toVariableReference } from './offered-variables'
import { createExpressionFromPattern } from './placeholders'

/**
 * The position in the table gives the row number. `total` is set in rows 1 and 4 with different
 * types, so it tests the removal of duplicates.
 */
const results = [
  ['total', 'Int'],
  ['book', 'ExcelObj'],
  ['web', 'Browser'],
  ['total', 'Str'],
] as const
const stored = { robotId: 'r', varValue: '', varDescribe: '' }
const offer: AvailableVariables = {
  types: () => ({}),
  processVariables: () =>
    results.map(([value, types], index) => ({
      id: '',
      atomId: '',
      rowNum: index + 1,
      anotherName: 'Set',
      types,
      value: [{ type: 'var', value }],
      dialogResult: '',
    })),
  globalVariables: () =>
    results.slice(0, 2).map(([varName, varType]) => ({ ...stored, globalId: varName, varName, varType })),
  configParameters: () => [{ ...stored, id: 'p', varName: 'month', varType: 'Str', varDirection: 0 }],
}

// Flow variables must match an object type exactly. Global variables only need to be objects too,
// so `book` is offered for 'Browser'. Parameters aren't filtered.
test.each([
  ['processVariables', 'Any', ['var web', 'var book', 'var total']],
  ['processVariables', 'ExcelObj', ['var book']],
  ['globalVariables', undefined, ["g_var gv['total']", "g_var gv['book']"]],
  ['globalVariables', 'Str', ["g_var gv['total']"]],
  ['globalVariables', 'Browser', ["g_var gv['book']"]],
  ['configParameters', 'Browser', ['p_var month']],
] as const)(
  'for the tab %s and the variable type %s, the list of variables contains %j',
  (tab, varType, expected) => {
    // Joins type and value, as in "var web".
    expect(
      getOfferedVariables(offer, tab, { varType }).map((variable) =>
        Object.values(toVariableReference(variable, tab)).join(' '),
      ),
    ).toEqual(expected)
  },
)

test('describeDefinition returns the first row if several rows of a flow set the variable', () => {
  // The list is reversed, so its last entry is the earliest one.
  const total = getOfferedVariables(offer, 'processVariables', {}).at(-1)
  expect(total && describeDefinition(total, 'processVariables')).toBe('row 1 (Set)')
})

// A missing number counts as 1. The value '$&' must be inserted literally, although `replace`
// gives it a special meaning in replacement strings.
test.each([
  ['@{self:self}[@(n:int)]', {}, 'x[0]'],
  ['@{self:self}[@(n:int)]', { '@(n:int)': 5 }, 'x[4]'],
  ['@{self:self}[-@(n:int)]', {}, 'x[-1]'],
  ['@{self:self}[-@(n:int)]', { '@(n:int)': 5 }, 'x[-5]'],
  ["@{self:self}.split('/')[@(n:int)]", {}, "x.split('/')[0]"],
  ["@{self:self}['@(point:str)']", { '@(point:str)': '$&' }, "x['$&']"],
])(
  'for the pattern %s and the values %j, createExpressionFromPattern returns %s',
  (pattern, values, expected) => {
    expect(createExpressionFromPattern(pattern, 'x', values)).toBe(expected)
  },
)
