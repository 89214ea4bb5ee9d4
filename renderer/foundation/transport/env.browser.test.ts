/*
 * Checks how parameters are read from addresses, and which pages open the sign-in page, with that
 * exit mocked so that nothing navigates.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { isBase64Image } from '../helpers/data-urls'
import { openSignInPage } from '../page/exits'
import { getUrlParam, reLogin } from './env'

vi.mock('../page/exits', () => ({ openSignInPage: vi.fn() }))

// A second "?" also starts a parameter, the dot in "a.b" matches only a dot, and "ab" doesn't
// count as "b".
test.each([
  ['b', '?u=x?b=1', '1'],
  ['code', '/boot.html?a=1&CODE=%E4%B8%AD#end', '中'],
  ['a.b', '?axb=1&a.b=2', '2'],
  ['b', '?ab=1', ''],
])('getUrlParam returns the parameter %s of the address %s: "%s"', (name, url, value) => {
  expect(getUrlParam(name, url)).toBe(value)
})

test('isBase64Image returns false for undefined', () => {
  expect(isBase64Image(undefined)).toBe(false)
})

test('if the session has expired, only pages of the main window open the sign-in page', () => {
  const address = location.href
  onTestFinished(() => history.replaceState(null, '', address))
  const opensSignInPage = (path: string) => {
    // Calls add up over the paths, so without this each path after the first hit would count as
    // well.
    vi.mocked(openSignInPage).mockClear()
    history.replaceState(null, '', path)
    reLogin({ config: {}, data: { code: '900005', data: null } })
    return vi.mocked(openSignInPage).mock.calls.length > 0
  }
  // The last address has "/index.html" only in its query, which must not count, as only the
  // pathname decides.
  const paths = [
    '/',
    '/index.html?a=1#/tasks',
    '/boot.html',
    '/record.html',
    '/new-window.html?page=/index.html',
  ]
  expect(paths.filter(opensSignInPage)).toEqual(['/', '/index.html?a=1#/tasks', '/boot.html'])
})
