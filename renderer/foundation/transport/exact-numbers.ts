import axios, { type AxiosRequestConfig } from 'axios'

/**
 * Quickly finds out whether a JSON text contains any long number. Most responses contain none, and need no
 * further processing.
 */
const anyLongNumber = /[:[,]\s*-?\d{16}/
/**
 * Matches quotes, escape sequences and long numbers in JSON text. To be fast in very long texts, one match
 * can contain up to 1,000 escape sequences, and a number is only searched for after a colon, comma or
 * bracket.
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
 * Options for requests that load the data of a spreadsheet. Numbers with more than 15 digits in the response
 * are converted to strings, because a spreadsheet stores only 15 digits.
 */
export const exactCells = createParseOptions(() => false)
