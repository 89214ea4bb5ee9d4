import { EventSourceParserStream, type EventSourceMessage } from 'eventsource-parser/stream'
import { isPlainObject } from 'es-toolkit'
import { parseJson } from '../helpers/parse-json'
import { t } from '../i18n/i18n'

export type { EventSourceMessage }

export interface StreamOptions extends RequestInit {
  /** Called before the first event is read. Has to throw an error if the response can't be used. */
  openCheck?: (response: Response) => Promise<void>
  /** Called when the server has sent the last event and closed the connection. */
  onEnd?: () => void
  /** If true, the received events are not written to the log. */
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

/** Replaces an error of the browser, whose message is technical and always in English. */
function throwNetworkError(cause: unknown): never {
  throw new Error(t('networkError'), { cause })
}

async function* eventsOf({ body }: Response): AsyncGenerator<EventSourceMessage> {
  const events = body?.pipeThrough(new TextDecoderStream()).pipeThrough(new EventSourceParserStream())
  try {
    yield* events ?? []
  } catch (error) {
    throwNetworkError(error)
  }
}

async function readStream(
  url: string,
  { openCheck = checkIsEventStream, onEnd, isQuiet, ...request }: StreamOptions,
  onMessage: OnMessage,
): Promise<void> {
  const response = await fetch(url, request).catch(throwNetworkError)
  await openCheck(response)
  for await (const event of eventsOf(response)) {
    if (request.signal?.aborted) return
    if (!isQuiet) console.log('sse msg', event)
    onMessage(event)
  }
  onEnd?.()
}

function startStream(
  url: string,
  body: unknown,
  onMessage: OnMessage,
  onError: OnError | undefined,
  options: StreamOptions,
): AbortController {
  const controller = new AbortController()
  const signal = options.signal ? AbortSignal.any([controller.signal, options.signal]) : controller.signal
  readStream(url, { ...options, body: JSON.stringify(body), signal }, onMessage).catch((error) => {
    if (signal.aborted) return
    console.error('sse error', error)
    onError?.(error)
  })
  return controller
}

const request: StreamOptions = {
  headers: { 'Content-Type': 'application/json', Accept: '*/*' },
  mode: 'cors',
}

/**
 * Reads server-sent events. Unlike `EventSource`, this never repeats a request after the connection was lost.
 * To close the connection, abort the returned `AbortController`.
 */
export const sseClient = {
  get: (url: string, onMessage: OnMessage, onError?: OnError, options?: StreamOptions) =>
    startStream(url, undefined, onMessage, onError, { method: 'GET', ...request, ...options }),
  post: (url: string, body: unknown, onMessage: OnMessage, onError?: OnError, options?: StreamOptions) =>
    startStream(url, body, onMessage, onError, { method: 'POST', ...request, ...options }),
}
