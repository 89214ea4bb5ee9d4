import axios, { type AxiosRequestConfig } from 'axios'

/** A quick test for long numbers, since most responses contain none. */
const anyLongNumber = /[:[,]\s*-?\d{16}/
/**
 * Matches escape sequences, quotes and long numbers. At most 1,000 escape sequences are matched at once,
 * because a match of millions of them would use up the memory. A number is matched together with the
 * character before it: searching backwards from each number would take extremely long in a text with many
 * spaces.
 */
const tokens = /\\.(?:[^"\\]*\\.){0,999}|"|([:[,]\s*)(-?\d{16,})(?=\s*[,\]}])/g

/**
 * Puts whole numbers in JSON text into quotes if they have more digits than a JavaScript number can store.
 * Otherwise ids would lose their last digits, and different records would get the same id.
 */
export function quoteLongNumbers(json: string, isExact = Number.isSafeInteger): string {
  if (!anyLongNumber.test(json)) return json
  let isInText = false
  return json.replace(tokens, (token, before?: string, number?: string) => {
    if (token === '"') isInText = !isInText
    return number && !isInText && !isExact(Number(number)) ? `${before}"${number}"` : token
  })
}

const createParseOptions = (isExact?: (number: number) => boolean): AxiosRequestConfig => ({
  transformResponse: [
    (response: unknown) => (typeof response === 'string' ? quoteLongNumbers(response, isExact) : response),
    ...[axios.defaults.transformResponse ?? []].flat(),
  ],
})

export const exactNumbers = createParseOptions()

/**
 * Like `exactNumbers`, but for spreadsheets. They store only 15 digits, so every longer number becomes a
 * string.
 */
export const exactCells = createParseOptions(() => false)
