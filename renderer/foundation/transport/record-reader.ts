import { isPlainObject, isString } from 'es-toolkit'
import { parseJson } from '../helpers/parse-json'
import { quoteLongNumbers } from './exact-numbers'

const BEFORE_RECORDS = /^[^]*?"data":\s*"(?=\[)/
const [BACKSLASH, QUOTE, OPENING_BRACE, CLOSING_BRACE] = ['\\', '"', '{', '}'].map((character) =>
  character.charCodeAt(0),
)

/**
 * Reads a long list from a response while the response is still arriving. The list is the `data` of the
 * response, as JSON text, and its entries are called records here.
 */
export function createRecordReader() {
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
        // A quote in a value is escaped twice: `\\\"`. If the end of `unread` may be in the middle of such a
        // sequence, wait for more data.
        if (index + 3 >= unread.length) break
        const escaped = unread.charCodeAt(++index)
        if (escaped === QUOTE) isQuoted = !isQuoted
        else if (escaped === BACKSLASH && unread.charCodeAt(++index) === BACKSLASH) index++
      } else if (character === QUOTE) {
        // This quote ends the list. What follows isn't a record, so prevent later braces from being counted
        // as the end of one.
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
      // Sometimes the text only seems to end with a complete record. Then it can't be parsed, and this
      // function waits for more data.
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
