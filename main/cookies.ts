import { session } from 'electron'
import { CONSOLE_ORIGIN } from './deployment'

const REQUEST_WHITE_URL = [
  'http://127.0.0.1:1420/*',
  'http://127.0.0.1:8003/*',
  'http://127.0.0.1:8006/*',
  `${CONSOLE_ORIGIN}/*`,
]

type Headers = Record<string, string[]>

/** Makes the cookies of a response usable across sites, and finds the sign-in among them. */
export function rewriteCookies(headers: Headers): { headers: Headers; jwt?: string } {
  const name = 'Set-Cookie' in headers ? 'Set-Cookie' : 'set-cookie'
  const cookies = headers[name]
  if (!cookies) return { headers }
  return {
    headers: { ...headers, [name]: cookies.map((cookie) => `${cookie}; SameSite=None; Secure`) },
    jwt: cookies
      .map((cookie) => /^\s*jwt=([^;]*)/.exec(cookie)?.[1])
      .findLast((value) => value !== undefined),
  }
}

/** Signs every request to the console's addresses with the sign-in that they last gave. */
export function sessionHanlder(): void {
  const { webRequest } = session.defaultSession
  let signIn = ''
  webRequest.onHeadersReceived({ urls: REQUEST_WHITE_URL }, ({ responseHeaders = {} }, callback) => {
    const { headers, jwt = signIn } = rewriteCookies(responseHeaders)
    signIn = jwt
    callback({ responseHeaders: headers })
  })
  webRequest.onBeforeSendHeaders({ urls: REQUEST_WHITE_URL }, ({ requestHeaders }, callback) => {
    callback({ requestHeaders: { ...requestHeaders, Cookie: `jwt=${signIn};` } })
  })
}
