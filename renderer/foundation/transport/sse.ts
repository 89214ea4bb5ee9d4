import { EventSourceParserStream, type EventSourceMessage } from 'eventsource-parser/stream'
import { isPlainObject } from 'es-toolkit'
import { parseJson } from '../helpers/parse-json'
import { t } from '../i18n/i18n'

export type { EventSourceMessage }

export interface StreamOptions extends RequestInit {
  /** Looks at the answer before anything is read, and throws what is wrong with it. */
  openCheck?: (response: Response) => Promise<void>
  /** The service has closed the stream. */
  onEnd?: () => void
  /** Keeps the events out of the console. */
  isQuiet?: boolean
}

type OnMessage = (event: EventSourceMessage) => void
type OnError = (error: unknown) => void

async function checkIsEventStream(response: Response): Promise<void> {
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const type = response.headers.get('Content-Type') ?? ''
  if (type.toLowerCase().includes('event-stream')) return
  const answer = parseJson(await response.text().catch(() => ''))
  const { msg, message, error } = isPlainObject(answer) ? answer : {}
  const reason = String(msg || message || error?.message || '').trim()
  throw new Error(reason || t('notEventStream', { type: type || t('noContentType') }), { cause: answer })
}

/** The browser's own words are English and technical. */
function asNetworkError(cause: unknown): never {
  throw new Error(t('networkError'), { cause })
}

async function* eventsOf({ body }: Response): AsyncGenerator<EventSourceMessage> {
  const events = body?.pipeThrough(new TextDecoderStream()).pipeThrough(new EventSourceParserStream())
  try {
    yield* events ?? []
  } catch (error) {
    asNetworkError(error)
  }
}

async function read(
  url: string,
  { openCheck = checkIsEventStream, onEnd, isQuiet, ...request }: StreamOptions,
  onMessage: OnMessage,
): Promise<void> {
  const response = await fetch(url, request).catch(asNetworkError)
  await openCheck(response)
  for await (const event of eventsOf(response)) {
    if (request.signal?.aborted) return
    if (!isQuiet) console.log('sse msg', event)
    onMessage(event)
  }
  onEnd?.()
}

function open(
  url: string,
  body: unknown,
  onMessage: OnMessage,
  onError: OnError | undefined,
  options: StreamOptions,
): AbortController {
  const handle = new AbortController()
  const signal = options.signal ? AbortSignal.any([handle.signal, options.signal]) : handle.signal
  read(url, { ...options, body: JSON.stringify(body), signal }, onMessage).catch((error) => {
    if (signal.aborted) return
    console.error('sse error', error)
    onError?.(error)
  })
  return handle
}

const request: StreamOptions = {
  headers: { 'Content-Type': 'application/json', Accept: '*/*' },
  mode: 'cors',
}

/**
 * Reads event streams. Each call is one request, never repeated; aborting the handle that it answers ends it.
 * Streams go on at full pace while the window is hidden.
 */
export const sseClient = {
  get: (url: string, onMessage: OnMessage, onError?: OnError, options?: StreamOptions) =>
    open(url, undefined, onMessage, onError, { method: 'GET', ...request, ...options }),
  post: (url: string, body: unknown, onMessage: OnMessage, onError?: OnError, options?: StreamOptions) =>
    open(url, body, onMessage, onError, { method: 'POST', ...request, ...options }),
}
