import axios from 'axios'
import type { RequestOptions } from './envelope'

/** Outside the texts of an answer. */
const tokens = /"(?:[^"\\]|\\.)*"|-?\d[\d.eE+-]*/g

function quoteLongNumbers(answer: unknown): unknown {
  if (typeof answer !== 'string' || !/\d{16}/.test(answer)) return answer
  return answer.replace(tokens, (token) => (/^-?\d{16,}$/.test(token) ? `"${token}"` : token))
}

/** Whole numbers of more digits than a plain number holds, such as an identity number, come as texts. */
export const exactNumbers: RequestOptions = {
  transformResponse: [quoteLongNumbers, ...[axios.defaults.transformResponse ?? []].flat()],
}
