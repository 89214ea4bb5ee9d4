import { expect, test } from 'vitest'
import { allowCrossSiteCookies, addSignInCookie } from './cookies'

test('opens every cookie to other sites', () => {
  expect(allowCrossSiteCookies({ Date: ['today'], 'Set-Cookie': ['jwt=abc', 'theme=dark; Path=/'] })).toEqual(
    {
      Date: ['today'],
      'Set-Cookie': ['jwt=abc; SameSite=None; Secure', 'theme=dark; Path=/; SameSite=None; Secure'],
    },
  )
})

test.each([
  ['a sign-in', ['jwt=abc; Path=/'], 'abc'],
  ['a sign-in followed by another cookie', ['jwt=abc', 'theme=dark'], 'abc'],
  ['a sign-out', ['jwt=; Max-Age=0'], ''],
  ['a sign-in in capital letters', ['JWT=abc'], 'abc'],
  ['a cookie whose name only ends like it', ['oldjwt=abc'], 'former'],
  ['no cookie', undefined, 'former'],
])('after %s, requests carry what was signed in last', (_what, cookies, expected) => {
  allowCrossSiteCookies({ 'set-cookie': ['jwt=former'] })
  allowCrossSiteCookies(cookies && { 'set-cookie': cookies })
  expect(addSignInCookie({ Accept: '*/*', Cookie: 'theme=dark' })).toEqual({
    Accept: '*/*',
    Cookie: `jwt=${expected};`,
  })
})
