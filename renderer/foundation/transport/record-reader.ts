import { isPlainObject, isString } from 'es-toolkit'
import { parseJson } from '../helpers/parse-json'
import { quoteLongNumbers } from './exact-numbers'

const BEFORE_RECORDS = /^[^]*?"data":\s*"(?=\[)/
const [BACKSLASH, QUOTE, OPENING_BRACE, CLOSING_BRACE] = ['\\', '"', '{', '}'].map((character) =>
  character.charCodeAt(0),
)

/**
 * Reads records from a response that is still arriving. The `data` field of the response contains the list of
 * records as JSON text.
 */
export function createRecordReader() {
  let opening = ''
  let unread = ''
  let index = 0
  let depth = 0
  let isQuoted = false

  /** Returns the length of the beginning of `unread` that contains only complete records. */
  function findEnd(): number {
    let end = 0
    for (; index < unread.length; index++) {
      const character = unread.charCodeAt(index)
      if (character === BACKSLASH) {
        // A quote within a value of a record is escaped twice: `\\\"`. If `unread` may end within such a
        // sequence, wait for the rest.
        if (index + 3 >= unread.length) break
        const escaped = unread.charCodeAt(++index)
        if (escaped === QUOTE) isQuoted = !isQuoted
        else if (escaped === BACKSLASH && unread.charCodeAt(++index) === BACKSLASH) index++
      } else if (character === QUOTE) {
        // This quote ends the list of records. With an infinite depth, no later brace can end a record.
        depth = Infinity
      } else if (!isQuoted) {
        if (character === OPENING_BRACE) depth++
        else if (character === CLOSING_BRACE && --depth === 0) end = index + 1
      }
    }
    return end
  }

  return {
    /**
     * Adds the next part of the response. Returns the records that are complete now and weren't returned
     * before.
     */
    read(part: string): unknown[] {
      unread += part
      if (!opening) {
        opening = BEFORE_RECORDS.exec(unread)?.[0] ?? ''
        if (!opening) return []
        // Replace the opening bracket of the list by a comma. The first record then follows a comma, like all
        // others.
        unread = `,${unread.slice(opening.length + 1)}`
      }
      const end = findEnd()
      // If this text is no valid JSON, it doesn't end with a complete record after all, and the function
      // waits for more data.
      const text = parseJson(`"[0${unread.slice(0, end)}]"`)
      const records = isString(text) && parseJson(quoteLongNumbers(text))
      if (!Array.isArray(records)) return []
      unread = unread.slice(end)
      index -= end
      return records.slice(1)
    },

    /**
     * Returns the response without its data if all records have been read. Otherwise returns undefined, and
     * the whole response has to be parsed.
     */
    finish(): object | undefined {
      const envelope = parseJson(opening + unread)
      return isPlainObject(envelope) && envelope.data === ']' ? { ...envelope, data: undefined } : undefined
    },
  }
}
