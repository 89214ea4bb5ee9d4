import axios, { AxiosError } from 'axios'
import { noop, withTimeout } from 'es-toolkit'
import type { RequestOptions } from './envelope'
import { http_default } from './http'
import { createRecordReader } from './record-reader'

/** So long nothing at all may arrive. Over a slow line, a long answer as a whole takes its time. */
const SILENCE_LIMIT_MS = 20_000
/** For larger texts the browser takes new memory each time, which costs more than the reading. */
const PART_LENGTH = 50_000

type Take = (records: unknown[]) => Promise<void>

async function readRecords(body: ReadableStream<Uint8Array<ArrayBuffer>>, take: Take): Promise<unknown> {
  const stream = body.getReader()
  const decoder = new TextDecoder()
  const records = createRecordReader()
  const answer: Uint8Array<ArrayBuffer>[] = []
  try {
    for (;;) {
      const { value: bytes } = await withTimeout(() => stream.read(), SILENCE_LIMIT_MS)
      if (!bytes) return records.finish() ?? new Blob(answer).text()
      answer.push(bytes)
      for (let start = 0; start < bytes.length; start += PART_LENGTH) {
        const part = decoder.decode(bytes.subarray(start, start + PART_LENGTH), { stream: true })
        await take(records.read(part)).catch(console.warn)
      }
    }
  } catch (error) {
    // The browser has only a few connections for each service, and a silent one would keep its place.
    stream.cancel().catch(noop)
    throw error
  }
}

/**
 * For a request whose data is the text of a long list of records: `take` gets them while they arrive, and the next ones
 * wait until it is done. The answer is without data then. One of another form comes as usual, and counts alone.
 */
export const onArrival = (take: Take): RequestOptions => ({
  async adapter(request) {
    const { adapter } = http_default.instance.defaults
    // Of the built-in ones, only this one streams.
    const send = axios.getAdapter(typeof adapter === 'function' ? adapter : 'fetch')
    try {
      const sent = send({ ...request, responseType: 'stream', timeout: 0 })
      const answer = await withTimeout(() => sent, SILENCE_LIMIT_MS)
      return answer.data instanceof ReadableStream
        ? { ...answer, data: await readRecords(answer.data, take) }
        : answer
    } catch (error) {
      throw axios.isAxiosError(error) ? error : AxiosError.from(error, AxiosError.ERR_NETWORK, request)
    }
  },
})
