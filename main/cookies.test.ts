/*
 * Checks both results of `rewriteCookies`: the changed headers and the sign-in value.
 */
import { expect, test, vi } from 'vitest'
import { rewriteCookies } from './cookies'

vi.mock('electron', () => ({ session: {} }))

test('opens every cookie to other sites', () => {
  expect(
    rewriteCookies({ Date: ['today'], 'Set-Cookie': ['jwt=abc', 'theme=dark; Path=/'] }).headers,
  ).toEqual({
    Date: ['today'],
    'Set-Cookie': ['jwt=abc; SameSite=None; Secure', 'theme=dark; Path=/; SameSite=None; Secure'],
  })
})

// A sign-out has to give an empty string, not undefined, because `sessionHanlder` keeps the
// previous sign-in when `jwt` is undefined.
test.each([
  ['a sign-in', ['jwt=abc; Path=/'], 'abc'],
  ['a sign-in followed by another cookie', ['jwt=abc', 'theme=dark'], 'abc'],
  ['a sign-out', ['jwt=; Max-Age=0'], ''],
  ['a cookie whose name only ends like it', ['oldjwt=abc'], undefined],
  ['no cookie', undefined, undefined],
])('finds %s', (_what, cookies, expected) => {
  // Passes the header name in lower case; the test above covers `Set-Cookie`.
  expect(rewriteCookies(cookies ? { 'set-cookie': cookies } : {}).jwt).toBe(expected)
})
