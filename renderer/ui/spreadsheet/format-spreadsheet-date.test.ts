import { expect, test } from 'vitest'
import { formatSpreadsheetDate } from './format-spreadsheet-date'

test.each([
  [45356, 'yyyy-mm-dd', '2024-03-05'],
  [45356, 'yyyy"年"m"月"d"日"', '2024-03-05'],
  [1, 'yyyy-mm-dd', '1900-01-01'],
  [59, 'yyyy-mm-dd', '1900-02-28'],
  [61, 'yyyy-mm-dd', '1900-03-01'],
  [45356.5, 'm/d/yy h:mm', '2024-03-05 12:00:00'],
  [0.354166666, 'h:mm AM/PM', '08:30:00'],
  [1.5, '[h]:mm:ss', '36:00:00'],
  [45356, 'General', undefined],
  [45356, undefined, undefined],
  [45356, '0.00 "days"', undefined],
  [45356, '[Red][$USD]#,##0.00_s', undefined],
  [1e15, 'yyyy-mm-dd', undefined],
])('for the number %d and the cell format %s, formatSpreadsheetDate returns %s', (days, format, text) => {
  expect(formatSpreadsheetDate(days, format)).toBe(text)
})
