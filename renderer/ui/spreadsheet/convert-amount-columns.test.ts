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
])('the column %s becomes %j', (texts, values) => {
  expect(convertAmountsToNumbers(columnOf(texts)).flat()).toEqual(values)
})

test.each([
  ['with a comma as the point', '500 | 12,50'],
  ['with a comma as the point, as a whole number may have', '1,250 | 0,500'],
  ['with the minus behind', '1,234.50- | 500.00'],
  ['with another minus', '−200 | 500'],
  ['of months', 'Month | 2026.9 | 2026.10'],
  ['of area codes', '0571 | 571'],
  ['of telephones', '13800138000 | 0571-88888888'],
  ['of the numbers of a list', '(1) | (2)'],
  ['of product codes', '1E5 | 100'],
  ['of spoilt barcodes', '6.90123E+12 | 6.90124E+12'],
  ['of identity numbers, one of them shortened', '3.30106199001011e+17 | 330106199001011234'],
  ['with a negative amount in angle brackets', '<500.00> | 300'],
  ['with a count below a limit', '12 | <5 | 30'],
])('a column %s stays as it is', (_, texts) => {
  expect(convertAmountsToNumbers(columnOf(texts))).toEqual(columnOf(texts))
})

test.each(['01 02 03 06 10', '11 12 01 02', '008 009 010', '08.2025 09.2025 10.2025'])(
  'the numbers below the headings %s are read',
  (texts) => {
    const headings = texts.split(' ')
    const rows = [['Attendance'], ['2025'], headings, headings.map(() => '8')]
    const [, , headingsRead, numbers] = convertAmountsToNumbers(rows)
    expect(headingsRead!.map(String)).toEqual(headings)
    expect(numbers).toEqual(headings.map(() => 8))
  },
)

test.each(['1# 2# 3#', '01 02 03'])('numbers in a title above %s do not matter', (texts) => {
  const headings = texts.split(' ')
  const rows = [['12', 'Staff', '8'], headings, ['8', '8', '8']]
  expect(convertAmountsToNumbers(rows).slice(1)).toEqual([headings, [8, 8, 8]])
})

test('consecutive numbers below other numbers are values, and their columns stay texts', () => {
  const draws = ['05 12 18 22', '01 02 03 14', '07 10 25 31'].map((draw) => draw.split(' '))
  expect(convertAmountsToNumbers(draws).map(([, second]) => second)).toEqual(['12', '02', '10'])
})

test('the codes 05, 11, 12 are no headings', () => {
  const rows = [
    ['05', '11', '12'],
    ['10', '20', '30'],
  ]
  expect(convertAmountsToNumbers(rows)).toEqual([
    ['05', 11, 12],
    ['10', 20, 30],
  ])
})
