import { expect, test } from 'vitest'
import { ellipsisMiddle, fuzzyMatch, textWidth, truncateByWidth } from './text'

test.each([
  ['', 'anything', true],
  ['OwB', 'open web browser', true],
  ['bwo', 'open web browser', false],
  ['a.c', 'abc', false],
  ['*', 'a * b', true],
  ['网页', '打开网络页面', true],
])('the pattern %j in %j: %s', (pattern, text, found) => {
  expect(fuzzyMatch(pattern, text)).toBe(found)
})

test.each([
  ['abcdefghijklmnop', 16, 'abcdefghijklmnop'],
  ['abcdefghijklmnopq', 16, 'abcdefgh...jklmnopq'],
  ['abcdefgh', 5, 'ab...gh'],
  ['abcdefgh', 1, '...'],
])('%s cut to %i', (text, maximum, cut) => {
  expect(ellipsisMiddle(text, maximum)).toBe(cut)
})

test('a Chinese character is as wide as two letters', () => {
  expect(textWidth('a中')).toBe(3)
  expect(truncateByWidth(5, 'ab中文')).toBe('ab中')
  expect(truncateByWidth(6, 'ab中文')).toBe('ab中文')
})
