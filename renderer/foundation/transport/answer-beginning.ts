import axios from 'axios'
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

async function readLooking(body: ReadableStream<Uint8Array>, look: Look): Promise<string> {
  const reader = body.getReader()
  const decoder = new TextDecoder()
  let text = ''
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    const wasShort = text.length < LONG_ANSWER
    text += decoder.decode(part.value, { stream: true })
    if (wasShort && text.length >= LONG_ANSWER) {
      await look(textInBeginning(text.slice(0, BEGINNING_LENGTH))).catch(console.warn)
    }
  }
  return text
}

/**
 * For a request whose data is a long text: `look` gets its beginning while the rest arrives. Reading the rest
 * blocks the page, so that waits until `look` is done.
 */
export const withBeginning = (look: Look): RequestOptions => ({
  async adapter(request) {
    const { adapter } = http_default.instance.defaults
    // Of the built-in ones, only this one streams.
    const send = axios.getAdapter(typeof adapter === 'function' ? adapter : 'fetch')
    const answer = await send({ ...request, responseType: 'stream' })
    return answer.data instanceof ReadableStream
      ? { ...answer, data: await readLooking(answer.data, look) }
      : answer
  },
})
