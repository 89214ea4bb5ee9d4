import axios, { AxiosError, type AxiosResponse, type InternalAxiosRequestConfig } from 'axios'
import { sumBy } from 'es-toolkit'
import { parseJson } from '../helpers/parse-json'
import type { RequestOptions } from './envelope'
import { http_default } from './http'

/** A shorter answer is there as a whole in no time. */
const LONG_ANSWER = 300_000
const BEGINNING_LENGTH = 50_000

/** The text in `data`, of an envelope that breaks off anywhere. */
export function textInBeginning(envelope: string): string {
  const [, opened] = /"data":\s*("(?:[^"\\]|\\u[\da-fA-F]{4}|\\[^u])*)/.exec(envelope) ?? []
  return opened ? String(parseJson(`${opened}"`) ?? '') : ''
}

type Look = (text: string) => Promise<void>

/** In one go: piece by piece it takes several times as long. */
function decode(parts: readonly Uint8Array[]): string {
  const bytes = new Uint8Array(sumBy(parts, ({ length }) => length))
  let end = 0
  for (const part of parts) {
    bytes.set(part, end)
    end += part.length
  }
  return new TextDecoder().decode(bytes)
}

/** Decoding the rest, and all that follows, blocks the page, so that waits until `look` is done. */
async function readLooking(body: ReadableStream<Uint8Array>, look: Look): Promise<string> {
  const reader = body.getReader()
  const parts: Uint8Array[] = []
  let size = 0
  let looking: Promise<void> | undefined
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    parts.push(part.value)
    size += part.value.length
    if (size >= LONG_ANSWER) {
      looking ??= look(textInBeginning(decode(parts).slice(0, BEGINNING_LENGTH))).catch(console.warn)
    }
  }
  await looking
  return decode(parts)
}

async function sendLooking(request: InternalAxiosRequestConfig, look: Look): Promise<AxiosResponse> {
  const { adapter } = http_default.instance.defaults
  // Of the built-in ones, only this one streams. With a time limit it would copy the whole answer piece by piece.
  const send = axios.getAdapter(typeof adapter === 'function' ? adapter : 'fetch')
  const answer = await send({ ...request, responseType: 'stream', timeout: 0 })
  return answer.data instanceof ReadableStream
    ? { ...answer, data: await readLooking(answer.data, look) }
    : answer
}

function timeLimitOf(request: InternalAxiosRequestConfig): Promise<never> {
  const error = new AxiosError('Timeout', AxiosError.ECONNABORTED, request)
  return new Promise((_, reject) => request.timeout && setTimeout(reject, request.timeout, error))
}

/** For a request whose data is a long text: `look` gets its beginning while the rest arrives. */
export const withBeginning = (look: Look): RequestOptions => ({
  adapter: (request) => Promise.race([sendLooking(request, look), timeLimitOf(request)]),
})
