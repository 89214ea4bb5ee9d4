import { session } from 'electron'
import { REQUEST_WHITE_URL, allowCrossSiteCookies, addSignInCookie } from './cookies'
import { isRequestAllowed, replaceCorsHeaders } from './local-server'

const isWhitelisted = (url: string) =>
  REQUEST_WHITE_URL.some((pattern) => url.startsWith(pattern.slice(0, -1)))

/**
 * Registers all handlers for the web requests of pages. They must be registered in one place, because
 * Electron keeps only one handler for each event.
 */
export function sessionHanlder(): void {
  const { webRequest } = session.defaultSession
  webRequest.onBeforeRequest({ urls: ['http://*/*'] }, (request, callback) =>
    callback({ cancel: !isRequestAllowed(request) }),
  )
  webRequest.onBeforeSendHeaders({ urls: REQUEST_WHITE_URL }, ({ requestHeaders }, callback) =>
    callback({ requestHeaders: addSignInCookie(requestHeaders) }),
  )
  webRequest.onHeadersReceived({ urls: [...REQUEST_WHITE_URL, 'http://localhost:*/*'] }, (answer, callback) =>
    callback(
      isWhitelisted(answer.url)
        ? { responseHeaders: allowCrossSiteCookies(answer.responseHeaders) }
        : replaceCorsHeaders(answer),
    ),
  )
}
