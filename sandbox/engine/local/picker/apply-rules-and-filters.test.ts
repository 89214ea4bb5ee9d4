/*
 * Checks how rules rewrite the texts of cells and how filters then blank single cells or drop
 * rows. Cases are written as plain strings: a helper wraps them in cell objects, calls
 * `applyRulesAndFilters` and unwraps the texts. Two tables of cases try one rule or one column
 * filter at a time; the remaining tests combine columns and provoke an error.
 */
import { expect, test } from 'vitest'
import type {
  BatchColumn,
  ColumnFilterCondition,
  ProcessType,
  RuleParameter,
} from '../../../../common/batch-protocol'
import { applyRulesAndFilters } from './apply-rules-and-filters'

function applyToTexts(columns: BatchColumn[], ...texts: string[][]): string[][] {
  const cells = texts.map((column) => column.map((text) => ({ text })))
  return applyRulesAndFilters(columns, cells).map((column) => column.map(({ text }) => text))
}

/**
 * The rule is enabled; a case can spread it and set `isEnable` to 0, so that it is skipped.
 */
const rule = (processType: ProcessType, ...parameters: RuleParameter[]) => ({
  processType,
  parameters,
  isEnable: 1 as const,
})

// `Replace` takes its pairs in order: "a.b.c" becomes "a$&b$&c" with `$&` taken literally, the
// pair with an empty text is skipped, and "c" is deleted for lack of a replacement. February 30
// doesn't exist, so its text stays unchanged. 2026-01-04 is the Sunday before the year's first
// Monday, hence week 00.
test.each<[ProcessType, RuleParameter[], string, string]>([
  ['ExtractNum', [], '¥ 1,280.50 元', '1280.50'],
  ['ExtractNum', [], 'A-1001', '1001'],
  ['ExtractNum', [], '气温 -3 度', '-3'],
  ['ExtractNum', [], '无', ''],
  ['Trim', [], '\u3000a b ', 'a b'],
  [
    'Replace',
    [{ text: '.', replaceText: '$&' }, { text: '', replaceText: 'x' }, { text: 'c' }],
    'a.b.c',
    'a$&b$&',
  ],
  ['Prefix', [{ val: '#' }], '1', '#1'],
  ['Suffix', [{ val: '元' }], '1', '1元'],
  ['Regular', [{ val: '\\d+' }], 'A-1001', '1001'],
  ['Regular', [{ val: '(\\w)-' }], 'A-1001', 'A'],
  ['Regular', [{ val: 'x' }], 'A-1001', ''],
  ['FormatTime', [{ val: '%Y年%m月%d日 %H时%M分%S秒' }], '2026/1/5 9:30', '2026年01月05日 09时30分00秒'],
  ['FormatTime', [{ val: '%Y-%#m-%#d' }], '2026年01月05日', '2026-1-5'],
  ['FormatTime', [{ val: '%w %j %W' }], '2026-01-04', '0 004 00'],
  ['FormatTime', [{ val: '%w %j %W' }], '2026-01-05T23:59:59', '1 005 01'],
  ['FormatTime', [{ val: '%m' }], '2026-02-30', '2026-02-30'],
])(
  'if the rule %s with the parameters %j is applied to the scraped text %j, the result is %j',
  (type, parameters, text, expected) => {
    expect(applyToTexts([{ colDataProcessConfig: [rule(type, ...parameters)] }], [text])).toEqual([
      [expected],
    ])
  },
)

/**
 * The last two contain no digit and count as NaN, so they fail `<`, `<=`, `>` and `>=` but pass
 * `!=`.
 */
const amounts = ['9', '1,000.00', '¥ 2400', '', '待定']
const words = ['东方贸易', '北山科技', '']
const days = ['2026-01-05 09:30', '2026年2月2日', '无']

// Both 18-digit numbers would round to the same JavaScript number, so values of more than 15
// characters must match as strings. `enumerate` compares whole entries: "东方" doesn't match "东方贸易".
test.each<[string, ColumnFilterCondition['parameter'], string[], string[]]>([
  ['==', '1000', amounts, ['1,000.00']],
  ['==', '110101199001011234', ['110101199001011234', '110101199001011235'], ['110101199001011234']],
  ['!=', '1000', amounts, ['9', '¥ 2400', '', '待定']],
  ['<', '1000', amounts, ['9']],
  ['<=', '1000', amounts, ['9', '1,000.00']],
  ['>', '1000', amounts, ['¥ 2400']],
  ['>=', '1000', amounts, ['1,000.00', '¥ 2400']],
  ['>', 'A-2', ['A-1', 'A-3'], ['A-3']],
  ['isnull', '', words, ['']],
  ['notnull', '', words, ['东方贸易', '北山科技']],
  ['contains', '山', words, ['北山科技']],
  ['not_contains', '山', words, ['东方贸易', '']],
  ['enumerate', '东方, 北山科技', words, ['北山科技']],
  ['startswith', '东', words, ['东方贸易']],
  ['not_startswith', '东', words, ['北山科技', '']],
  ['endswith', '技', words, ['北山科技']],
  ['not_endswith', '技', words, ['东方贸易', '']],
  ['time_befor', '2026/02/02 00:00:00', days, ['2026-01-05 09:30']],
  ['time_after', '2026/01/05 09:30:00', days, ['2026年2月2日']],
  ['time_between', ['2026/01/05 09:30:00', '2026/02/01 00:00:00'], days, ['2026-01-05 09:30']],
])(
  'the column filter %s %j, applied to the cells %j, empties all cells except %j',
  (logical, parameter, cells, kept) => {
    const expectedCells = cells.map((cell) => (kept.includes(cell) ? cell : ''))
    expect(applyToTexts([{ colFilterConfig: [{ logical, parameter }] }], cells)).toEqual([expectedCells])
  },
)

test('a table filter removes whole rows, but a column filter only empties cells of its own column', () => {
  const createOrCondition = (logical: string, parameter: string) => ({
    logical,
    parameter,
    filterAssociation: 'or' as const,
  })
  // `ExtractNum` turns the second column into 1, 2 and 3. The row with 2 meets neither `<` nor `>`
  // and disappears from both columns. If the disabled prefix ran, the values would be 91 to 93 and
  // all rows would stay.
  const columns: BatchColumn[] = [
    {
      colFilterConfig: [
        { logical: 'notnull', parameter: '' },
        { logical: '!=', parameter: 'a' },
      ],
    },
    {
      colDataProcessConfig: [rule('ExtractNum'), { ...rule('Prefix', { val: '9' }), isEnable: 0 }],
      filterConfig: [createOrCondition('<', '2'), createOrCondition('>', '2')],
    },
  ]
  expect(applyToTexts(columns, ['a', 'b', 'c'], ['1 件', '2 件', '3 件'])).toEqual([
    ['', 'c'],
    ['1', '3'],
  ])
})

test('if a rule contains an invalid regular expression, the error message contains this expression', () => {
  const columns = [{ colDataProcessConfig: [rule('Regular', { val: '(' })] }]
  // The expression is only parsed when the rule reaches a cell, so the column needs one.
  expect(() => applyToTexts(columns, ['a'])).toThrow('"(" is no valid regular expression')
})
