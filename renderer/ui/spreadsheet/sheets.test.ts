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
])('column %i is %s', (column, letters) => {
  expect(columnLetter(column)).toBe(letters)
})

test('a new sheet takes the first free name', () => {
  expect(nextSheetName([])).toBe('数据表格1')
  expect(nextSheetName(['DataSheet3', 'DataSheet1'], 'en-US')).toBe('DataSheet2')
})
