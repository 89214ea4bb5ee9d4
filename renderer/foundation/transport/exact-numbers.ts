import axios, { type AxiosRequestConfig } from 'axios'

/**
 * Quickly finds out whether a JSON text contains any long number. Most responses contain none, and need no
 * further processing.
 */
const anyLongNumber = /[:[,]\s*-?\d{16}/
/**
 * Matches quotes, escape sequences and long numbers in JSON text. Two details save time in very long texts:
 * one match can contain up to 1,000 escape sequences, and a number is matched together with the colon, comma
 * or bracket before it.
 */
const tokens = /\\.(?:[^"\\]*\\.){0,999}|"|([:[,]\s*)(-?\d{16,})(?=\s*[,\]}])/g

/**
 * Puts whole numbers in JSON text into quotes if they have more digits than a JavaScript number can store.
 * Otherwise ids would lose their last digits, and different records would get the same id.
 */
export function quoteLongNumbers(json: string, canStayNumber = Number.isSafeInteger): string {
  if (!anyLongNumber.test(json)) return json
  let isInText = false
  return json.replace(tokens, (token, before?: string, number?: string) => {
    if (token === '"') isInText = !isInText
    return number && !isInText && !canStayNumber(Number(number)) ? `${before}"${number}"` : token
  })
}

const createParseOptions = (canStayNumber?: (number: number) => boolean): AxiosRequestConfig => ({
  transformResponse: [
    (response: unknown) =>
      typeof response === 'string' ? quoteLongNumbers(response, canStayNumber) : response,
    ...[axios.defaults.transformResponse ?? []].flat(),
  ],
})

export const exactNumbers = createParseOptions()

/**
 * Request options for the data of a spreadsheet. A spreadsheet stores only 15 digits of a number, so all
 * longer numbers are converted to strings.
 */
export const exactCells = createParseOptions(() => false)
