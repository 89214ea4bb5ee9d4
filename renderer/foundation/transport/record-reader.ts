import { isPlainObject, isString } from 'es-toolkit'
import { parseJson } from '../helpers/parse-json'
import { quoteLongNumbers } from './exact-numbers'

const BEFORE_RECORDS = /^[^]*?"data":\s*"(?=\[)/
const [BACKSLASH, QUOTE, OPENING_BRACE, CLOSING_BRACE] = ['\\', '"', '{', '}'].map((character) =>
  character.charCodeAt(0),
)

/**
 * Reads a long list from a response while the response is still arriving. The field `data` of the response
 * contains this list as JSON text. The entries of the list are called records here.
 */
export function createRecordReader(): { read(part: string): unknown[]; finish(): object | undefined } {
  let opening = ''
  let unread = ''
  let index = 0
  let depth = 0
  let isQuoted = false

  /** Returns how many characters at the beginning of `unread` contain complete records. */
  function findEnd(): number {
    let end = 0
    for (; index < unread.length; index++) {
      const character = unread.charCodeAt(index)
      if (character === BACKSLASH) {
        // The list is JSON text inside a JSON string, so a quote in a value is received as the four
        // characters `\\\"`. If `unread` may end in the middle of such a sequence, wait for more data.
        if (index + 3 >= unread.length) break
        const escaped = unread.charCodeAt(++index)
        if (escaped === QUOTE) isQuoted = !isQuoted
        else if (escaped === BACKSLASH && unread.charCodeAt(++index) === BACKSLASH) index++
      } else if (character === QUOTE) {
        // This quote ends the list. Braces after the list don't belong to records. With an infinite depth,
        // the code below ignores them.
        depth = Infinity
      } else if (!isQuoted) {
        if (character === OPENING_BRACE) depth++
        else if (character === CLOSING_BRACE && --depth === 0) end = index + 1
      }
    }
    return end
  }

  return {
    /** Adds the next part of the response. Returns all records that have become complete with this part. */
    read(part: string): unknown[] {
      unread += part
      if (!opening) {
        opening = BEFORE_RECORDS.exec(unread)?.[0] ?? ''
        if (!opening) return []
        // Replace the opening bracket of the list by a comma. Now there is a comma before every record, also
        // before the first one.
        unread = `,${unread.slice(opening.length + 1)}`
      }
      const end = findEnd()
      // `findEnd` may have mistaken a brace inside a text for the end of a record. Then the records can't be
      // parsed yet, and this function waits for more data.
      const text = parseJson(`"[0${unread.slice(0, end)}]"`)
      const records = isString(text) && parseJson(quoteLongNumbers(text))
      if (!Array.isArray(records)) return []
      unread = unread.slice(end)
      index -= end
      return records.slice(1)
    },

    /**
     * Call this at the end of the response. Returns the response without the list if all records were read.
     * Otherwise returns undefined, and the caller has to parse the whole response.
     */
    finish(): object | undefined {
      const envelope = parseJson(opening + unread)
      return isPlainObject(envelope) && envelope.data === ']' ? { ...envelope, data: undefined } : undefined
    },
  }
}
