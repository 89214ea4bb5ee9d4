import axios, { type InternalAxiosRequestConfig } from 'axios'
import { expect, test } from 'vitest'
import { exactCells, exactNumbers, quoteLongNumbers } from './exact-numbers'

const number = '1234567890123456789'

test.each([' ', ', ', ': 1', '\\n'])('a text that repeats "%s" a million times holds nothing up', (part) => {
  const text = `"${part.repeat(1_000_000)}"`
  expect(quoteLongNumbers(`{"text":${text},"id": ${number} }`)).toBe(`{"text":${text},"id": "${number}" }`)
})

test.each([
  ['a plain number stays one', exactNumbers, [1766880000000000, '-9007199254740993', '1766880000000000']],
  [
    'in a spreadsheet it is a text',
    exactCells,
    ['1766880000000000', '-9007199254740993', '1766880000000000'],
  ],
])('of 16 digits, %s', async (_, options, expected) => {
  const data = '[1766880000000000,-9007199254740993,"1766880000000000"]'
  const adapter = async (config: InternalAxiosRequestConfig) => ({
    data,
    status: 200,
    statusText: '',
    headers: {},
    config,
  })
  expect((await axios.get('/', { ...options, adapter })).data).toEqual(expected)
})
