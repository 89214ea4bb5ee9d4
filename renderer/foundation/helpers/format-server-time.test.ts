/*
 * Checks that seconds are dropped by the format, and that undefined and an empty string both give
 * "--".
 */
import { expect, test } from 'vitest'
import { formatServerTime } from './format-server-time'

test.each([
  ['2026-03-01 08:05:09', '2026-03-01 08:05'],
  [undefined, '--'],
  ['', '--'],
])('formatServerTime converts the time %j to the text %s', (time, text) => {
  expect(formatServerTime(time, 'YYYY-MM-DD HH:mm')).toBe(text)
})
