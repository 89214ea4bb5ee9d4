import type { OnBeforeRequestListenerDetails, OnHeadersReceivedListenerDetails } from 'electron'
import { DEFAULT_ROUTE_PORT } from '@common/engine-events'
import { callsService } from '@common/service-address'
import { ownOrigin } from './own-pages'

/** The engine's service on this machine. It serves whoever asks, so the shell decides who may. */
let servicePort = DEFAULT_ROUTE_PORT

/** Without a number, pages ask the usual port. */
export function setServicePort(port: number): void {
  servicePort = port || DEFAULT_ROUTE_PORT
}

/** Whether an address that somebody else may have written can be followed without acting for the user. */
export const isHarmless = (address: string) => !callsService(address, servicePort)

type Request = Pick<OnBeforeRequestListenerDetails, 'url' | 'method' | 'resourceType'>

/** A page's own code asks for what it likes; what a page loads by itself may stand in shared content. */
export function mayBeSent({ url, method, resourceType }: Request): boolean {
  // A browser's question whether a page may ask, which some versions attribute to no page.
  const isPreflight = method === 'OPTIONS'
  return isPreflight || resourceType === 'xhr' || isHarmless(url)
}

type Answer = Pick<OnHeadersReceivedListenerDetails, 'url' | 'method' | 'responseHeaders'>

/** Opens the service's answers to the client's own pages, and to no others, whatever the service says of that. */
export function openToOwnPages({ url, method, responseHeaders = {} }: Answer) {
  if (Number(new URL(url).port) !== servicePort) return {}
  const others = Object.entries(responseHeaders).filter(([name]) => !/^access-control-/i.test(name))
  const headers = {
    ...Object.fromEntries(others),
    'Access-Control-Allow-Origin': [ownOrigin],
    'Access-Control-Expose-Headers': ['token'],
  }
  if (method !== 'OPTIONS') return { responseHeaders: headers }
  return {
    // A service that knows nothing of preflights refuses them.
    statusLine: 'HTTP/1.1 204 No Content',
    responseHeaders: {
      ...headers,
      'Access-Control-Allow-Methods': ['GET, POST, PUT, DELETE'],
      'Access-Control-Allow-Headers': ['*'],
      'Access-Control-Max-Age': ['600'],
    },
  }
}
