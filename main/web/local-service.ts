import type { OnBeforeRequestListenerDetails, OnHeadersReceivedListenerDetails } from 'electron'
import { DEFAULT_ROUTE_PORT } from '@common/engine-events'
import { callsLocalService } from '@common/service-address'
import { ownOrigin } from './own-pages'

/**
 * Port of the engine's local service. The service accepts requests from everybody, so the shell has to
 * decide which pages may use it.
 */
let servicePort = DEFAULT_ROUTE_PORT

/**
 * Sets the port that the engine has reported. Without a valid port, pages use the default
 * port, so the shell does the same.
 */
export function setServicePort(port: number): void {
  servicePort = port || DEFAULT_ROUTE_PORT
}

/**
 * Whether it is safe to open an address from an untrusted source, such as a link in a description. A request
 * to the local service could change data on behalf of the user.
 */
export const isSafeToOpen = (address: string) => !callsLocalService(address, servicePort)

type RequestDetails = Pick<OnBeforeRequestListenerDetails, 'url' | 'method' | 'resourceType'>

/**
 * Whether a page may send a request. A page's own code (`xhr`) may request everything. Images, links and the
 * like may come from untrusted content, so they must be harmless.
 */
export function isRequestAllowed({ url, method, resourceType }: RequestDetails): boolean {
  // CORS preflight requests are always allowed. Some versions of Electron don't report them as `xhr`.
  const isPreflight = method === 'OPTIONS'
  return isPreflight || resourceType === 'xhr' || isSafeToOpen(url)
}

type ResponseDetails = Pick<OnHeadersReceivedListenerDetails, 'url' | 'method' | 'responseHeaders'>

/**
 * Replaces the CORS headers in responses of the local service, so that only the
 * client's own pages can read them.
 */
export function replaceCorsHeaders({ url, method, responseHeaders = {} }: ResponseDetails) {
  if (Number(new URL(url).port) !== servicePort) return {}
  const others = Object.entries(responseHeaders).filter(([name]) => !/^access-control-/i.test(name))
  const headers = {
    ...Object.fromEntries(others),
    'Access-Control-Allow-Origin': [ownOrigin],
    'Access-Control-Expose-Headers': ['token'],
  }
  if (method !== 'OPTIONS') return { responseHeaders: headers }
  return {
    // The local service may refuse CORS preflight requests, so report success instead.
    statusLine: 'HTTP/1.1 204 No Content',
    responseHeaders: {
      ...headers,
      'Access-Control-Allow-Methods': ['GET, POST, PUT, DELETE'],
      'Access-Control-Allow-Headers': ['*'],
      'Access-Control-Max-Age': ['600'],
    },
  }
}
