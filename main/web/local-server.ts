import type { OnBeforeRequestListenerDetails, OnHeadersReceivedListenerDetails } from 'electron'
import { DEFAULT_ROUTE_PORT } from '@common/engine-events'
import { isUnsafeLocalServerAddress } from '@common/unsafe-local-server-address'
import { ownOrigin } from './own-pages'

/**
 * Port of the engine's local server. This server accepts requests from everybody, so the functions below
 * decide which requests pages may send to it.
 */
let serverPort = DEFAULT_ROUTE_PORT

/**
 * Sets the port that the engine has reported. If the port isn't valid, uses the default port, as the pages
 * do.
 */
export function setLocalServerPort(port: number): void {
  serverPort = port || DEFAULT_ROUTE_PORT
}

/**
 * Whether it is safe to open an address from an untrusted source, such as a link that another user has
 * written. A request to the engine's local server isn't safe, because it could change the user's data.
 */
export const isSafeToOpen = (address: string): boolean => !isUnsafeLocalServerAddress(address, serverPort)

type RequestDetails = Pick<OnBeforeRequestListenerDetails, 'url' | 'method' | 'resourceType'>

/**
 * Whether a page may send a request. Requests from the code of a page (`xhr`) are always allowed. Requests
 * for images and the like are only allowed if they are harmless, because other users may have written their
 * addresses.
 */
export function isRequestAllowed({ url, method, resourceType }: RequestDetails): boolean {
  // CORS preflight requests are always allowed. Some versions of Electron don't report them as `xhr`.
  const isPreflight = method === 'OPTIONS'
  return isPreflight || resourceType === 'xhr' || isSafeToOpen(url)
}

type ResponseDetails = Pick<OnHeadersReceivedListenerDetails, 'url' | 'method' | 'responseHeaders'>

/**
 * Replaces the CORS headers in responses of the engine's local server, so that only the client's own pages
 * can read these responses.
 */
export function replaceCorsHeaders({ url, method, responseHeaders = {} }: ResponseDetails) {
  if (Number(new URL(url).port) !== serverPort) return {}
  const others = Object.entries(responseHeaders).filter(([name]) => !/^access-control-/i.test(name))
  const headers = {
    ...Object.fromEntries(others),
    'Access-Control-Allow-Origin': [ownOrigin],
    'Access-Control-Expose-Headers': ['token'],
  }
  if (method !== 'OPTIONS') return { responseHeaders: headers }
  return {
    // The engine's local server may refuse CORS preflight requests, so always report success to the page.
    statusLine: 'HTTP/1.1 204 No Content',
    responseHeaders: {
      ...headers,
      'Access-Control-Allow-Methods': ['GET, POST, PUT, DELETE'],
      'Access-Control-Allow-Headers': ['*'],
      'Access-Control-Max-Age': ['600'],
    },
  }
}
