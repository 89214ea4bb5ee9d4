import { CONSOLE_ORIGIN } from '../deployment'

/**
 * URL patterns of the remote server, which stores accounts and robots. Only requests to these addresses
 * include the sign-in cookie.
 */
export const REQUEST_WHITE_URL = [
  'http://127.0.0.1:1420/*',
  'http://127.0.0.1:8003/*',
  'http://127.0.0.1:8006/*',
  `${CONSOLE_ORIGIN}/*`,
]

/**
 * Value of the last `jwt` cookie that the remote server has sent. This cookie identifies the signed-in user,
 * so every request to the remote server includes it.
 */
let signInToken = ''

/**
 * Changes the cookies in a response of the remote server, so that the browser also sends them from the
 * client's pages, which have another origin. Also remembers the sign-in cookie for later requests.
 */
export function allowCrossSiteCookies(headers: Record<string, string[]> = {}): Record<string, string[]> {
  const name = 'Set-Cookie' in headers ? 'Set-Cookie' : 'set-cookie'
  const cookies = headers[name]
  if (!cookies) return headers
  signInToken =
    cookies.map((cookie) => /^\s*jwt=([^;]*)/i.exec(cookie)?.[1]).findLast((value) => value !== undefined) ??
    signInToken
  return { ...headers, [name]: cookies.map((cookie) => `${cookie}; SameSite=None; Secure`) }
}

/** Adds the `jwt` cookie, which identifies the signed-in user, to the headers of a request. */
export function addSignInCookie(headers: Record<string, string>): Record<string, string> {
  return { ...headers, Cookie: `jwt=${signInToken};` }
}
