import axios from 'axios'
import { parseJson } from '../helpers/parse-json'
import type { RequestOptions } from './envelope'
import { http_default } from './http'

/** A shorter answer is there as a whole in no time. */
const LONG_ANSWER_BYTES = 500_000
const BEGINNING_LENGTH = 50_000

/** The text in `data`, of an envelope that breaks off anywhere. */
export function textInBeginning(envelope: string): string {
  const [, opened] = /"data":\s*("(?:[^"\\]|\\u[\da-fA-F]{4}|\\[^u])*)/.exec(envelope) ?? []
  return opened ? String(parseJson(`${opened}"`) ?? '') : ''
}

/**
 * For a request whose data is a long text: `look` gets its beginning while the rest arrives. Reading the rest
 * blocks the page, so that waits until `look` is done.
 */
export function withBeginning(look: (text: string) => Promise<void>): RequestOptions {
  let looked: Promise<void> | undefined
  return {
    onDownloadProgress({ event, loaded, total = loaded }) {
      if (total < LONG_ANSWER_BYTES || !(event?.target instanceof XMLHttpRequest)) return
      looked ??= look(textInBeginning(event.target.responseText.slice(0, BEGINNING_LENGTH))).catch(
        console.warn,
      )
    },
    async adapter(request) {
      const answer = await axios.getAdapter(http_default.instance.defaults.adapter)(request)
      await looked
      return answer
    },
  }
}
