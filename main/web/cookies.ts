import { CONSOLE_ORIGIN } from '../deployment'

/** The console's addresses, as patterns. */
export const REQUEST_WHITE_URL = [
  'http://127.0.0.1:1420/*',
  'http://127.0.0.1:8003/*',
  'http://127.0.0.1:8006/*',
  `${CONSOLE_ORIGIN}/*`,
]

/** The sign-in that these addresses last gave; every request to them carries it. */
let signIn = ''

/** Makes the cookies of a response usable across sites, and keeps the sign-in among them. */
export function rewriteCookies(headers: Record<string, string[]> = {}): Record<string, string[]> {
  const name = 'Set-Cookie' in headers ? 'Set-Cookie' : 'set-cookie'
  const cookies = headers[name]
  if (!cookies) return headers
  signIn =
    cookies.map((cookie) => /^\s*jwt=([^;]*)/i.exec(cookie)?.[1]).findLast((value) => value !== undefined) ??
    signIn
  return { ...headers, [name]: cookies.map((cookie) => `${cookie}; SameSite=None; Secure`) }
}

export function withSignIn(headers: Record<string, string>): Record<string, string> {
  return { ...headers, Cookie: `jwt=${signIn};` }
}
