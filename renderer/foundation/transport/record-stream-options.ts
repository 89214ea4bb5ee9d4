import axios, { AxiosError } from 'axios'
import { noop, withTimeout } from 'es-toolkit'
import type { RequestOptions } from './envelope'
import { http_default } from './http'
import { createRecordReader } from './record-reader'

/**
 * If no data arrives for this time, the request fails. The whole response may take longer, because it may be
 * long and the connection slow.
 */
const SILENCE_LIMIT_MS = 20_000
/**
 * How many bytes to decode at once. For longer parts, the browser has to allocate new memory each time, which
 * takes longer than the decoding.
 */
const PART_LENGTH = 50_000

type HandleRecords = (records: unknown[]) => Promise<void>

async function readRecords(
  body: ReadableStream<Uint8Array<ArrayBuffer>>,
  handleRecords: HandleRecords,
): Promise<unknown> {
  const stream = body.getReader()
  const decoder = new TextDecoder()
  const records = createRecordReader()
  const response: Uint8Array<ArrayBuffer>[] = []
  try {
    for (;;) {
      const { value: bytes } = await withTimeout(() => stream.read(), SILENCE_LIMIT_MS)
      if (!bytes) return records.finish() ?? new Blob(response).text()
      response.push(bytes)
      for (let start = 0; start < bytes.length; start += PART_LENGTH) {
        const part = decoder.decode(bytes.subarray(start, start + PART_LENGTH), { stream: true })
        await handleRecords(records.read(part)).catch(console.warn)
      }
    }
  } catch (error) {
    // Close the connection. The browser only allows a few connections to the same server at a time, so an
    // unused one could block later requests.
    stream.cancel().catch(noop)
    throw error
  }
}

/**
 * Request options for a response whose field `data` contains a long list as JSON text. While the response is
 * still arriving, the entries of this list are passed to `handleRecords`. Afterwards, the response contains
 * no `data`. If it does contain `data`, the list had an unexpected format, and the caller has to use `data`
 * instead of the entries.
 */
export const createRecordStreamOptions = (handleRecords: HandleRecords): RequestOptions => ({
  async adapter(request) {
    const { adapter } = http_default.instance.defaults
    // `fetch` is the only built-in adapter of Axios that supports streaming.
    const send = axios.getAdapter(typeof adapter === 'function' ? adapter : 'fetch')
    try {
      const sent = send({ ...request, responseType: 'stream', timeout: 0 })
      const response = await withTimeout(() => sent, SILENCE_LIMIT_MS)
      return response.data instanceof ReadableStream
        ? { ...response, data: await readRecords(response.data, handleRecords) }
        : response
    } catch (error) {
      throw axios.isAxiosError(error) ? error : AxiosError.from(error, AxiosError.ERR_NETWORK, request)
    }
  },
})
