import { expect, test } from 'vitest'
import { convertAmountsToNumbers } from './convert-amount-columns'

const columnOf = (texts: string) => texts.split(' | ').map((text) => [text])

test.each([
  ['Amount | $5,000.00 | -$1,200.00 | -$300.00', ['Amount', 5000, -1200, -300]],
  ['¥1,234.50 | -¥1,200.00 | ￥5', [1234.5, -1200, 5]],
  ['5,000 | (1,200) | (300) | （40）', [5000, -1200, -300, -40]],
  ['+$50.00 | +$20 | -$30.00', [50, 20, -30]],
  ['+50 | + 20 | +1,200 | -30', [50, 20, 1200, -30]],
  ['6222021234567890123 | 1,250 | 300', ['6222021234567890123', 1250, 300]],
  ['+8613800138000 | 1234.50 | 0571 | （0571）', ['+8613800138000', 1234.5, '0571', '（0571）']],
  ['31.12.2025 | 1250.00 | 12.5% | - | 50', ['31.12.2025', 1250, '12.5%', '-', 50]],
  ['31 - 60 | ¥5～¥10 | 65+  | 3 items | 12 | 15', ['31 - 60', '¥5～¥10', '65+ ', '3 items', 12, 15]],
  ['12.0 | -7.5 | 1e-05', [12, -7.5, 0.00001]],
  ['1e+05 | 90000', [100000, 90000]],
  ['>90 | 50 | 0', ['>90', 50, 0]],
  ['2025 | <18 | 12', [2025, '<18', 12]],
  ['1# | 1200 | 980', ['1#', 1200, 980]],
  ['6.22202E+18 | 1250.00 | -300.00', ['6.22202E+18', 1250, -300]],
  ['1999 | 1999.9 | 2999', [1999, 1999.9, 2999]],
  ['2026.01——2026.03 | 8：30 | 12.5％ | 1250.00', ['2026.01——2026.03', '8：30', '12.5％', 1250]],
])('convertAmountsToNumbers converts the amounts in the column "%s" to numbers: %j', (texts, values) => {
  expect(convertAmountsToNumbers(columnOf(texts)).flat()).toEqual(values)
})

test.each([
  ['a decimal comma', '500 | 12,50'],
  ['a decimal comma that could also separate thousands', '1,250 | 0,500'],
  ['a minus sign after the number', '1,234.50- | 500.00'],
  ['the mathematical minus sign', '−200 | 500'],
  ['months such as 2026.10', 'Month | 2026.9 | 2026.10'],
  ['area codes', '0571 | 571'],
  ['phone numbers', '13800138000 | 0571-88888888'],
  ['list numbers such as (1)', '(1) | (2)'],
  ['product codes', '1E5 | 100'],
  ['barcodes that Excel has shortened', '6.90123E+12 | 6.90124E+12'],
  ['identity numbers, one of them shortened by Excel', '3.30106199001011e+17 | 330106199001011234'],
  ['a negative amount in angle brackets', '<500.00> | 300'],
  ['a value such as <5 below an amount', '12 | <5 | 30'],
])('if a column contains %s, convertAmountsToNumbers leaves all its texts unchanged', (_, texts) => {
  expect(convertAmountsToNumbers(columnOf(texts))).toEqual(columnOf(texts))
})

test.each(['01 02 03 06 10', '11 12 01 02', '008 009 010', '08.2025 09.2025 10.2025'])(
  'convertAmountsToNumbers converts the numbers below the column headings %s',
  (texts) => {
    const headings = texts.split(' ')
    const rows = [['Attendance'], ['2025'], headings, headings.map(() => '8')]
    const [, , headingsRead, numbers] = convertAmountsToNumbers(rows)
    expect(headingsRead!.map(String)).toEqual(headings)
    expect(numbers).toEqual(headings.map(() => 8))
  },
)

test.each(['1# 2#', '1# 2# 3#', '01 02 03'])(
  'if a table title contains numbers, convertAmountsToNumbers keeps the column headings %s as texts',
  (texts) => {
    const headings = texts.split(' ')
    const rows = [['12', 'Staff', '8'], headings, headings.map(() => '8')]
    expect(convertAmountsToNumbers(rows).slice(1)).toEqual([headings, headings.map(() => 8)])
  },
)

test('if rows contain room numbers such as 1#, convertAmountsToNumbers leaves a column with <5 unchanged', () => {
  const rows = ['A 1# 2# 7', 'B 1# 3# <5', 'C 2# 1# 30'].map((row) => row.split(' '))
  expect(convertAmountsToNumbers(rows)).toEqual(rows)
})

test("if a table has no headings, convertAmountsToNumbers doesn't mistake 01, 02, 03 for headings", () => {
  const draws = ['05 12 18 22', '01 02 03 14', '07 10 25 31'].map((draw) => draw.split(' '))
  expect(convertAmountsToNumbers(draws).map(([, second]) => second)).toEqual(['12', '02', '10'])
})

test('convertAmountsToNumbers converts 11 and 12 in the first row 05, 11, 12, but keeps 05 as text', () => {
  const rows = [
    ['05', '11', '12'],
    ['10', '20', '30'],
  ]
  expect(convertAmountsToNumbers(rows)).toEqual([
    ['05', 11, 12],
    ['10', 20, 30],
  ])
})
