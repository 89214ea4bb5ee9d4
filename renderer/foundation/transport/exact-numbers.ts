import axios, { type AxiosRequestConfig } from 'axios'

/** Finds nothing in most answers, and tells so at little cost. */
const longNumber = /[:[,]\s*-?\d{16}/
/**
 * Escapes come many at a time, but not all at once: a match of millions of them would run out of memory. A number is
 * found from the sign before it: looking back from each of many blanks would take for ever.
 */
const marks = /\\.(?:[^"\\]*\\.){0,999}|"|([:[,]\s*)(-?\d{16,})(?=\s*[,\]}])/g

/**
 * Whole numbers of more digits than a plain number holds become texts: an id, whose last digits tell one record from
 * another, or an identity number.
 */
export function withExactNumbers(json: string, isExact = Number.isSafeInteger): string {
  if (!longNumber.test(json)) return json
  let isInText = false
  return json.replace(marks, (mark, before?: string, number?: string) => {
    if (mark === '"') isInText = !isInText
    return number && !isInText && !isExact(Number(number)) ? `${before}"${number}"` : mark
  })
}

const reading = (isExact?: (number: number) => boolean): AxiosRequestConfig => ({
  transformResponse: [
    (answer: unknown) => (typeof answer === 'string' ? withExactNumbers(answer, isExact) : answer),
    ...[axios.defaults.transformResponse ?? []].flat(),
  ],
})

export const exactNumbers = reading()

/** For spreadsheets, which hold 15 digits. */
export const exactCells = reading(() => false)
