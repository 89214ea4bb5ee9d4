import { expect, test } from 'vitest'
import { createCell } from './cell-value'
import { createCellFromText, parseCellText } from './parse-cell-text'

test.each([
  ['571', 571],
  ['-1.50', -1.5],
  ['123456789012345', 123456789012345],
  ['1,234.50', 1234.5],
  ['12.3%', 0.123],
  ['+1,234.50', 1234.5],
  ['+50.00', 50],
  ['+￥50.00', 50],
  ['0.30000000000000004', 0.3],
  ['0.333333333333333', 0.333333333333333],
  ['¥1,234.50', 1234.5],
  ['￥1,234.50', 1234.5],
  ['-￥5', -5],
  ['5￥', 5],
  ['-$1,234.50', -1234.5],
  ['-¥1,234.50', -1234.5],
  ['-¥ 1,234.50', -1234.5],
  ['$-1,234.50', -1234.5],
  ['+$50', 50],
  ['1e-05', 0.00001],
  ['1e+05', 100000],
  ['true', true],
  ['3/4/2026', '2026-03-04'],
  ['1/2/2026', '2026-01-02'],
  ['2026.1.2', '2026-01-02'],
  ['2026-3-4 8:30', '2026-03-04 08:30:00'],
])('parseCellText converts the text "%s" to %j', (text, value) => {
  expect(parseCellText(text)).toBe(value)
})

test.each([
  '0571',
  ' 0571',
  '6222021234567890',
  '+86',
  '+8613800138000',
  '+86.13800138000',
  '1E5',
  '3E-12',
  '1.25E7',
  '3.30106199001011e+17',
  '0,500',
  '1-2',
  '1/2',
  '12-2024',
  '3/4/26',
  '02.01.2026',
  '25/12/2026',
  '8:30',
  '5 A',
])('parseCellText returns the text "%s" unchanged', (text) => {
  expect(parseCellText(text)).toBe(text)
})

test.each([
  ['0571', '572', '572'],
  ['1-2', '3', '3'],
  ['2026/3/4', '2026/3/5', '2026/3/5'],
  ['2026-03-04', '3/5/2026', '2026-03-05'],
  ['Total', '5', 5],
  ['￥6', '￥5', 5],
  [7, '5', 5],
])(
  'if a cell contained %j before, createCellFromText converts the new text "%s" to %j',
  (before, text, value) => {
    expect(createCellFromText(text, createCell(before)).v).toBe(value)
  },
)
