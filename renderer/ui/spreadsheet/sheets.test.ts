/*
 * Checks that column letters carry over without a zero digit, as from Z to AA, and that a new
 * sheet takes the lowest free number.
 */
import { expect, test } from 'vitest'
import { columnLetter, nextSheetName } from './sheets'

test.each([
  [0, ''],
  [1, 'A'],
  [26, 'Z'],
  [27, 'AA'],
  [52, 'AZ'],
  [702, 'ZZ'],
  [703, 'AAA'],
])('for the column number %i, columnLetter returns "%s"', (column, letters) => {
  expect(columnLetter(column)).toBe(letters)
})

test('nextSheetName returns the first numbered name that no other sheet has', () => {
  expect(nextSheetName([])).toBe('数据表格1')
  // 1 is taken and 2 is free, so neither the order of the names nor the higher 3 matters.
  expect(nextSheetName(['DataSheet3', 'DataSheet1'], 'en-US')).toBe('DataSheet2')
})
