import type {
  BeforeSendResponse,
  CallbackResponse,
  HeadersReceivedResponse,
  OnBeforeRequestListenerDetails,
  OnBeforeSendHeadersListenerDetails,
  OnHeadersReceivedListenerDetails,
  WebRequestFilter,
} from 'electron'
import { escapeRegExp } from 'es-toolkit'
import { replaceHttpsWithSchemes, replaceApplicationSchemesWithHttps } from './web-address'

interface HeaderEntry {
  name: string
  value: string
}

export type RequestDetails = Pick<OnBeforeRequestListenerDetails, 'url' | 'method' | 'resourceType'>

interface Hook<Details, Change> {
  urls: string[]
  listener: (details: Details, callback: (change: Change) => void) => void
}
type StartHook = Hook<RequestDetails, Pick<CallbackResponse, 'cancel'>>
type RequestHook = Hook<
  RequestDetails & Pick<OnBeforeSendHeadersListenerDetails, 'requestHeaders'>,
  Pick<BeforeSendResponse, 'requestHeaders'>
>
type ResponseHook = Hook<
  RequestDetails & Pick<OnHeadersReceivedListenerDetails, 'responseHeaders'>,
  Pick<HeadersReceivedResponse, 'responseHeaders' | 'statusLine'>
>

/**
 * Whether a URL matches a pattern with the wildcard `*`. In the host name, `*` stands for any text without a
 * slash; in the path, for any text. The port `*` also matches a URL without a port.
 */
function matches(pattern: string, url: string): boolean {
  const [, origin = '', path = ''] = /^([^/]*\/\/[^/]*)(.*)$/.exec(pattern) ?? []
  const originPattern = escapeRegExp(origin)
    .replace(/:\\\*$/, '(:\\d+)?')
    .replaceAll('\\*', '[^/]*')
  return new RegExp(`^${originPattern}${escapeRegExp(path).replaceAll('\\*', '.*')}$`).test(url)
}

/**
 * Calls the application's listener for web requests if one of its URL patterns matches. Resolves to the
 * listener's response.
 */
async function callListener<Details extends { url: string }, Change>(
  hook: Hook<Details, Change> | undefined,
  details: Details,
): Promise<Change | undefined> {
  const isWatched = hook?.urls.some((pattern) => matches(pattern, details.url))
  return isWatched ? new Promise((resolve) => hook?.listener(details, resolve)) : undefined
}

function toEntries(headers: Record<string, string | string[]>): HeaderEntry[] {
  return Object.entries(headers).flatMap(([name, values]) =>
    [values].flat().map((value) => ({ name, value: replaceApplicationSchemesWithHttps(value) })),
  )
}

/**
 * The listeners with which the application can block or change web requests. As in Electron, each event has
 * only one listener, so a new one replaces the previous one.
 */
class RequestHooks {
  #start: StartHook | undefined
  #request: RequestHook | undefined
  #response: ResponseHook | undefined

  /**
   * The URL patterns of the listeners that are called before a request is sent. Only requests that match one
   * of them have to be intercepted.
   */
  get requestUrls(): string[] {
    return [...new Set([...(this.#start?.urls ?? []), ...(this.#request?.urls ?? [])])]
  }

  get responseUrls(): string[] {
    return this.#response?.urls ?? []
  }

  onBeforeRequest({ urls }: WebRequestFilter, listener: StartHook['listener']): void {
    this.#start = { urls, listener }
  }

  onBeforeSendHeaders({ urls }: WebRequestFilter, listener: RequestHook['listener']): void {
    this.#request = { urls, listener }
  }

  onHeadersReceived({ urls }: WebRequestFilter, listener: ResponseHook['listener']): void {
    this.#response = { urls, listener }
  }

  async isCancelled(details: RequestDetails): Promise<boolean> {
    return (await callListener(this.#start, details))?.cancel ?? false
  }

  /**
   * Lets the application change the headers of a request. Resolves to the new headers, or to undefined if the
   * application doesn't change them.
   */
  async changeRequest(
    details: RequestDetails,
    headers: Record<string, string>,
  ): Promise<HeaderEntry[] | undefined> {
    const change = await callListener(this.#request, { ...details, requestHeaders: headers })
    return change?.requestHeaders && toEntries(change.requestHeaders)
  }

  /**
   * Lets the application change the status and headers of a response. Unlike in Electron, the listener
   * doesn't get the header `Set-Cookie`, because Chromium doesn't report this header.
   */
  async changeResponse(details: RequestDetails, responseCode: number, headers: HeaderEntry[]) {
    const responseHeaders: Record<string, string[]> = {}
    for (const { name, value } of headers) {
      ;(responseHeaders[name] ??= []).push(...value.split('\n').map(replaceHttpsWithSchemes))
    }
    const change = await callListener(this.#response, { ...details, responseHeaders })
    // If the listener has returned no headers, keep the old ones, and ignore a new status.
    if (!change?.responseHeaders) return { responseCode, responseHeaders: headers }
    const status = /^HTTP\/\S+ (\d{3})/.exec(change.statusLine ?? '')?.[1]
    return {
      responseCode: status ? Number(status) : responseCode,
      responseHeaders: toEntries(change.responseHeaders),
    }
  }
}

export const webRequest = new RequestHooks()
