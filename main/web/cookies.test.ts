/*
 * Tests how cookies in responses are rewritten and how the last `jwt` value gets into later
 * requests. That value lives in a variable of the module, so it outlasts a single test.
 */
import { expect, test } from 'vitest'
import { allowCrossSiteCookies, addSignInCookie } from './cookies'

test('allowCrossSiteCookies adds SameSite=None and Secure to every cookie of a response', () => {
  expect(allowCrossSiteCookies({ Date: ['today'], 'Set-Cookie': ['jwt=abc', 'theme=dark; Path=/'] })).toEqual(
    {
      Date: ['today'],
      'Set-Cookie': ['jwt=abc; SameSite=None; Secure', 'theme=dark; Path=/; SameSite=None; Secure'],
    },
  )
})

test.each([
  ['after a sign-in', ['jwt=abc; Path=/'], 'abc'],
  ['if the response also contains another cookie', ['jwt=abc', 'theme=dark'], 'abc'],
  ['an empty value after a sign-out', ['jwt=; Max-Age=0'], ''],
  ['if the name of the cookie is in capital letters', ['JWT=abc'], 'abc'],
  ['the old value after a cookie with a similar name', ['oldjwt=abc'], 'former'],
  ['the old value after a response without cookies', undefined, 'former'],
])(
  'each request contains the sign-in cookie that the server has sent last: %s',
  (_title, cookies, expected) => {
    // Gives each case the same starting value, whatever the case before has left. `former` must
    // survive if the next response has no `jwt` cookie.
    allowCrossSiteCookies({ 'set-cookie': ['jwt=former'] })
    allowCrossSiteCookies(cookies && { 'set-cookie': cookies })
    // The `Cookie` header is replaced as a whole, so `theme=dark` disappears.
    expect(addSignInCookie({ Accept: '*/*', Cookie: 'theme=dark' })).toEqual({
      Accept: '*/*',
      Cookie: `jwt=${expected};`,
    })
  },
)
