/*
 * Checks the fuzzy search, the shortening in the middle and the width in columns.
 */
import { expect, test } from 'vitest'
import { ellipsisMiddle, fuzzyMatch, textWidth, truncateByWidth } from './text'

// 'bwo' fails because no "o" follows the "w" of "browser". The dot and the asterisk stand for
// themselves, not for patterns.
test.each([
  ['', 'anything', true],
  ['OwB', 'open web browser', true],
  ['bwo', 'open web browser', false],
  ['a.c', 'abc', false],
  ['*', 'a * b', true],
  ['网页', '打开网络页面', true],
])('fuzzyMatch finds the pattern %j in the text %j: %s', (pattern, text, found) => {
  expect(fuzzyMatch(pattern, text)).toBe(found)
})

// The dots come on top of the kept halves: a maximum of 5 keeps 2 characters at each end, 7 in
// all.
test.each([
  ['abcdefghijklmnop', 16, 'abcdefghijklmnop'],
  ['abcdefghijklmnopq', 16, 'abcdefgh...jklmnopq'],
  ['abcdefgh', 5, 'ab...gh'],
  ['abcdefgh', 1, '...'],
])('for the text %s and the maximum length %i, ellipsisMiddle returns %s', (text, maximum, shortened) => {
  expect(ellipsisMiddle(text, maximum)).toBe(shortened)
})

test('textWidth and truncateByWidth count a Chinese character as two letters', () => {
  expect(textWidth('a中')).toBe(3)
  // 'ab中' takes 4 columns; the next character would make it 6.
  expect(truncateByWidth(5, 'ab中文')).toBe('ab中')
  expect(truncateByWidth(6, 'ab中文')).toBe('ab中文')
})
