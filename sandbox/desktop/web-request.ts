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
import { fromWeb, toWeb } from './web-address'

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

/** A star stands for any text within its part of the address, and as a port also for none. */
function matches(pattern: string, url: string): boolean {
  const [, origin = '', path = ''] = /^([^/]*\/\/[^/]*)(.*)$/.exec(pattern) ?? []
  const originPattern = escapeRegExp(origin)
    .replace(/:\\\*$/, '(:\\d+)?')
    .replaceAll('\\*', '[^/]*')
  return new RegExp(`^${originPattern}${escapeRegExp(path).replaceAll('\\*', '.*')}$`).test(url)
}

/** Asks a hook about a request, if it watches the address. */
async function ask<Details extends { url: string }, Change>(
  hook: Hook<Details, Change> | undefined,
  details: Details,
): Promise<Change | undefined> {
  const isWatched = hook?.urls.some((pattern) => matches(pattern, details.url))
  return isWatched ? new Promise((resolve) => hook?.listener(details, resolve)) : undefined
}

function toEntries(headers: Record<string, string | string[]>): HeaderEntry[] {
  return Object.entries(headers).flatMap(([name, values]) =>
    [values].flat().map((value) => ({ name, value: toWeb(value) })),
  )
}

/** As in Electron, a later listener takes the place of the one before it. */
class RequestHooks {
  #start: StartHook | undefined
  #request: RequestHook | undefined
  #response: ResponseHook | undefined

  /** The address patterns that are watched as requests leave. */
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
    return (await ask(this.#start, details))?.cancel ?? false
  }

  /** The headers that a request gets instead of its own, if any. */
  async changeRequest(
    details: RequestDetails,
    headers: Record<string, string>,
  ): Promise<HeaderEntry[] | undefined> {
    const change = await ask(this.#request, { ...details, requestHeaders: headers })
    return change?.requestHeaders && toEntries(change.requestHeaders)
  }

  /** Unlike Electron, Chromium keeps `Set-Cookie` to itself: a hook sees the other headers only. */
  async changeResponse(details: RequestDetails, responseCode: number, headers: HeaderEntry[]) {
    const responseHeaders: Record<string, string[]> = {}
    for (const { name, value } of headers) {
      ;(responseHeaders[name] ??= []).push(...value.split('\n').map(fromWeb))
    }
    const change = await ask(this.#response, { ...details, responseHeaders })
    // A new status counts only together with new headers.
    if (!change?.responseHeaders) return { responseCode, responseHeaders: headers }
    const status = /^HTTP\/\S+ (\d{3})/.exec(change.statusLine ?? '')?.[1]
    return {
      responseCode: status ? Number(status) : responseCode,
      responseHeaders: toEntries(change.responseHeaders),
    }
  }
}

export const webRequest = new RequestHooks()
