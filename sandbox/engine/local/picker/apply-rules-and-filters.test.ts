import { expect, test } from 'vitest'
import type {
  BatchColumn,
  ColumnFilterCondition,
  ProcessType,
  RuleParameter,
} from '../../../../common/batch-protocol'
import { applyRulesAndFilters } from './apply-rules-and-filters'

function shaped(columns: BatchColumn[], ...texts: string[][]): string[][] {
  const cells = texts.map((column) => column.map((text) => ({ text })))
  return applyRulesAndFilters(columns, cells).map((column) => column.map(({ text }) => text))
}

const rule = (processType: ProcessType, ...parameters: RuleParameter[]) => ({
  processType,
  parameters,
  isEnable: 1 as const,
})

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
])('the rule %s %j makes %j into %j', (type, parameters, text, expected) => {
  expect(shaped([{ colDataProcessConfig: [rule(type, ...parameters)] }], [text])).toEqual([[expected]])
})

const amounts = ['9', '1,000.00', '¥ 2400', '', '待定']
const words = ['东方贸易', '北山科技', '']
const days = ['2026-01-05 09:30', '2026年2月2日', '无']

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
])('the filter %s %j', (logical, parameter, cells, kept) => {
  const rest = cells.map((cell) => (kept.includes(cell) ? cell : ''))
  expect(shaped([{ colFilterConfig: [{ logical, parameter }] }], cells)).toEqual([rest])
})

test('rules that are on come first, table filters take whole rows, and column filters leave their own cells empty', () => {
  const either = (logical: string, parameter: string) => ({
    logical,
    parameter,
    filterAssociation: 'or' as const,
  })
  const columns: BatchColumn[] = [
    {
      colFilterConfig: [
        { logical: 'notnull', parameter: '' },
        { logical: '!=', parameter: 'a' },
      ],
    },
    {
      colDataProcessConfig: [rule('ExtractNum'), { ...rule('Prefix', { val: '9' }), isEnable: 0 }],
      filterConfig: [either('<', '2'), either('>', '2')],
    },
  ]
  expect(shaped(columns, ['a', 'b', 'c'], ['1 件', '2 件', '3 件'])).toEqual([
    ['', 'c'],
    ['1', '3'],
  ])
})

test('a broken regular expression is named', () => {
  const columns = [{ colDataProcessConfig: [rule('Regular', { val: '(' })] }]
  expect(() => shaped(columns, ['a'])).toThrow('"(" is no valid regular expression')
})
