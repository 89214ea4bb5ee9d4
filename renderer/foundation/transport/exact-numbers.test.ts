/*
 * Checks that long numbers in JSON become strings while texts stay unchanged, first on the raw
 * text and then through Axios.
 */
import axios, { type InternalAxiosRequestConfig } from 'axios'
import { expect, test } from 'vitest'
import { exactCells, exactNumbers, quoteLongNumbers } from './exact-numbers'

const number = '1234567890123456789'

// The escape sequence matters most here: one match takes at most 1,000 of them, so a million need
// many matches.
test.each([' ', ', ', ': 1', '\\n'])(
  'quoteLongNumbers can process a text that repeats "%s" a million times',
  (part) => {
    const text = `"${part.repeat(1_000_000)}"`
    expect(quoteLongNumbers(`{"text":${text},"id": ${number} }`)).toBe(`{"text":${text},"id": "${number}" }`)
  },
)

// The largest safe integer is 9007199254740991, so 1766880000000000 can stay a number, but
// -9007199254740993 can't.
test.each([
  ['exactNumbers', exactNumbers, [1766880000000000, '-9007199254740993', '1766880000000000']],
  ['exactCells', exactCells, ['1766880000000000', '-9007199254740993', '1766880000000000']],
])(
  'safe integers with 16 digits are converted to strings only by the option exactCells: %s',
  async (_title, options, expected) => {
    const data = '[1766880000000000,-9007199254740993,"1766880000000000"]'
    // Returns unparsed text, so that Axios still runs `transformResponse` on it.
    const adapter = async (config: InternalAxiosRequestConfig) => ({
      data,
      status: 200,
      statusText: '',
      headers: {},
      config,
    })
    expect((await axios.get('/', { ...options, adapter })).data).toEqual(expected)
  },
)
