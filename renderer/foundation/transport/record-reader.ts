import { isPlainObject, isString } from 'es-toolkit'
import { parseJson } from '../helpers/parse-json'
import { withExactNumbers } from './exact-numbers'

const OPENING = /^[^]*?"data":\s*"(?=\[)/
const [BACKSLASH, QUOTE, OPENED, CLOSED] = ['\\', '"', '{', '}'].map((sign) => sign.charCodeAt(0))

/** Reads a list of records that an envelope holds as a text, while it arrives. */
export function createRecordReader() {
  let opening = ''
  let unread = ''
  let index = 0
  let depth = 0
  let isQuoted = false

  /** How much of the unread text ends with a whole record. */
  function findEnd(): number {
    let end = 0
    for (; index < unread.length; index++) {
      const sign = unread.charCodeAt(index)
      if (sign === BACKSLASH) {
        // A quote inside the list's own texts reads `\\\"` here. Part of that may still be on its way.
        if (index + 3 >= unread.length) break
        const escaped = unread.charCodeAt(++index)
        if (escaped === QUOTE) isQuoted = !isQuoted
        else if (escaped === BACKSLASH && unread.charCodeAt(++index) === BACKSLASH) index++
      } else if (sign === QUOTE) {
        // Behind the text, no record ends any more.
        depth = Infinity
      } else if (!isQuoted) {
        if (sign === OPENED) depth++
        else if (sign === CLOSED && --depth === 0) end = index + 1
      }
    }
    return end
  }

  return {
    /** The records that are whole by now, and that no earlier call has answered. */
    read(part: string): unknown[] {
      unread += part
      if (!opening) {
        opening = OPENING.exec(unread)?.[0] ?? ''
        if (!opening) return []
        // The first record gets a comma before it, as the others have.
        unread = `,${unread.slice(opening.length + 1)}`
      }
      const end = findEnd()
      // What was taken for the end of a record proves to be none here, and waits for more.
      const text = parseJson(`"[0${unread.slice(0, end)}]"`)
      const records = isString(text) && parseJson(withExactNumbers(text))
      if (!Array.isArray(records)) return []
      unread = unread.slice(end)
      index -= end
      return records.slice(1)
    },

    /** The envelope without its data, provided that all of that has been read. */
    finish(): object | undefined {
      const envelope = parseJson(opening + unread)
      return isPlainObject(envelope) && envelope.data === ']' ? { ...envelope, data: undefined } : undefined
    },
  }
}
