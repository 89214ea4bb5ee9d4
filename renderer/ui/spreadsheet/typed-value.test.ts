/*
 * Checks which typed texts become numbers, booleans or dates, which stay texts, and how the
 * previous content of a cell influences this.
 */
import { expect, test } from 'vitest'
import { cellOf } from './cell-value'
import { cellOfText, valueOfText } from './typed-value'

test.each([
  ['571', 571],
  ['-1.50', -1.5],
  ['123456789012345', 123456789012345],
  ['1,234.50', 1234.5],
  ['12.3%', 0.123],
  ['¥1,234.50', 1234.5],
  ['￥1,234.50', 1234.5],
  ['-￥5', -5],
  ['true', true],
  ['3/4/2026', '2026-03-04'],
  ['1/2/2026', '2026-01-02'],
  ['2026-3-4 8:30', '2026-03-04 08:30:00'],
])('"%s" is read as %j', (text, value) => {
  expect(valueOfText(text)).toBe(value)
})

// A date needs a day, a month and a year of four digits, and the month comes first, so 1/2 and
// 25/12/2026 stay texts.
test.each([
  '0571',
  ' 0571',
  '6222021234567890',
  '0.1234567890123456',
  '+8613800138000',
  '1E5',
  '1-2',
  '1/2',
  '12-2024',
  '3/4/26',
  '25/12/2026',
  '8:30',
  '5 A',
])('"%s" stays as it is', (text) => {
  expect(valueOfText(text)).toBe(text)
})

// A text such as 0571 that could be read as a number keeps its successor a text. Total can't, and
// 2026-03-04 counts as a real date, so what follows them is converted.
test.each([
  ['0571', '572', '572'],
  ['1-2', '3', '3'],
  ['2026/3/4', '2026/3/5', '2026/3/5'],
  ['2026-03-04', '3/5/2026', '2026-03-05'],
  ['Total', '5', 5],
  ['￥6', '￥5', 5],
  [7, '5', 5],
])('after %j in its cell, "%s" is %j', (before, text, value) => {
  expect(cellOfText(text, cellOf(before)).v).toBe(value)
})
