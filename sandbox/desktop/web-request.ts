import type {
  BeforeSendResponse,
  HeadersReceivedResponse,
  OnBeforeSendHeadersListenerDetails,
  OnHeadersReceivedListenerDetails,
  WebRequestFilter,
} from 'electron'

interface HeaderEntry {
  name: string
  value: string
}

interface Hook<Details, Change> {
  urls: string[]
  listener: (details: Details, callback: (change: Change) => void) => void
}
type RequestHook = Hook<
  Pick<OnBeforeSendHeadersListenerDetails, 'url' | 'requestHeaders'>,
  Pick<BeforeSendResponse, 'requestHeaders'>
>
type ResponseHook = Hook<
  Pick<OnHeadersReceivedListenerDetails, 'url' | 'responseHeaders'>,
  Pick<HeadersReceivedResponse, 'responseHeaders'>
>

/** Asks a hook about a request, if it watches the address; patterns end in a star. */
async function ask<Details extends { url: string }, Change>(
  hook: Hook<Details, Change> | undefined,
  details: Details,
): Promise<Change | undefined> {
  const isWatched = hook?.urls.some((pattern) => details.url.startsWith(pattern.slice(0, -1)))
  return isWatched ? new Promise((resolve) => hook?.listener(details, resolve)) : undefined
}

function toEntries(headers: Record<string, string | string[]>): HeaderEntry[] {
  return Object.entries(headers).flatMap(([name, values]) =>
    [values].flat().map((value) => ({ name, value })),
  )
}

class HeaderHooks {
  #request: RequestHook | undefined
  #response: ResponseHook | undefined

  /** The address patterns that a hook watches. */
  get urls(): string[] {
    return [...new Set([...(this.#request?.urls ?? []), ...(this.#response?.urls ?? [])])]
  }

  onBeforeSendHeaders({ urls }: WebRequestFilter, listener: RequestHook['listener']): void {
    this.#request = { urls, listener }
  }

  onHeadersReceived({ urls }: WebRequestFilter, listener: ResponseHook['listener']): void {
    this.#response = { urls, listener }
  }

  /** The headers that a request gets instead of its own, if any. */
  async changeRequest(url: string, headers: Record<string, string>): Promise<HeaderEntry[] | undefined> {
    const change = await ask(this.#request, { url, requestHeaders: headers })
    return change?.requestHeaders && toEntries(change.requestHeaders)
  }

  /** Unlike Electron, Chromium keeps `Set-Cookie` to itself: a hook sees the other headers only. */
  async changeResponse(url: string, headers: HeaderEntry[]): Promise<HeaderEntry[]> {
    const responseHeaders: Record<string, string[]> = {}
    for (const { name, value } of headers) (responseHeaders[name] ??= []).push(...value.split('\n'))
    const change = await ask(this.#response, { url, responseHeaders })
    return change?.responseHeaders ? toEntries(change.responseHeaders) : headers
  }
}

export const webRequest = new HeaderHooks()
