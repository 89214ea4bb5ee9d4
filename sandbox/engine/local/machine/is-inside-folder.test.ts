/*
 * Passes the path functions of Windows explicitly, so the cases give the same results on any
 * system.
 */
import { win32 } from 'node:path'
import { expect, test } from 'vitest'
import { isInsideFolder } from './is-inside-folder'

// `..a.json` is an ordinary file name despite its two dots.
test.each([
  ['C:\\work', true],
  ['c:\\Work\\robots\\..a.json', true],
  ['C:\\', false],
  ['C:\\work-beside\\a.json', false],
  ['D:\\work\\a.json', false],
  ['\\\\server\\work\\a.json', false],
])('on Windows, for the folder C:\\work and the file %s, isInsideFolder returns %s', (file, expected) => {
  expect(isInsideFolder('C:\\work', file, win32)).toBe(expected)
})
