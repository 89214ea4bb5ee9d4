import axios, { type AxiosRequestConfig } from 'axios'

/** Finds nothing in most answers, and tells so at little cost. */
const longNumber = /[:[,]\s*-?\d{16}/
const textOrLongNumber = /("[^"\\]*(?:\\.[^"\\]*)*")|(?<=[:[,]\s*)-?\d{16,}(?=\s*[,\]}])/g

/**
 * Whole numbers of more digits than a plain number holds become texts: an id, whose last digits tell one record from
 * another, or an identity number.
 */
export const withExactNumbers = (json: string) =>
  longNumber.test(json)
    ? json.replace(textOrLongNumber, (token, text?: string) => text ?? `"${token}"`)
    : json

export const exactNumbers: AxiosRequestConfig = {
  transformResponse: [
    (answer: unknown) => (typeof answer === 'string' ? withExactNumbers(answer) : answer),
    ...[axios.defaults.transformResponse ?? []].flat(),
  ],
}
