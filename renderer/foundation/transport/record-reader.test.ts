/*
 * Checks that the record reader finds the same records wherever a response is cut, and that it
 * gives up on lists it can't read. Each test wraps JSON text in the field `data` of an envelope,
 * as the server's response does.
 */
import { expect, test } from 'vitest'
import { createRecordReader } from './record-reader'

/**
 * These texts contain braces, quotes and backslashes that could be mistaken for the end of a
 * record or of the list.
 */
const records = ['}}{', '"}\\', '\\"{', '中\n😀', '\u2028\\\\'].map((text, id) => ({ id, held: [{ text }] }))
const envelopeOf = (data: unknown) => JSON.stringify({ code: '000000', data, more: { '{': '}' } })

test('if a response arrives in two parts, the record reader returns each record exactly once', () => {
  const response = envelopeOf(JSON.stringify(records))
  // Both ends are included, so one part may be empty. Other cuts fall inside escape sequences.
  for (let position = 0; position <= response.length; position++) {
    const reader = createRecordReader()
    const read = [response.slice(0, position), response.slice(position)].flatMap((part) => reader.read(part))
    expect(read).toEqual(records)
    expect(reader.finish()).toEqual({ code: '000000', more: { '{': '}' } })
  }
})

test.each([
  ['no data', null],
  ['an empty list', '[]'],
  ['an object instead of a list', '{"a":1}'],
  ['an incomplete list', JSON.stringify(records).slice(0, -1)],
  ['a list without commas', '[{"a":1} {"a":2}]'],
  ['a list that ends with a number', '[{"a":1},2]'],
])(
  'if a response contains %s, finish() returns undefined, so the caller has to parse the response',
  (_, data) => {
    const reader = createRecordReader()
    reader.read(envelopeOf(data))
    expect(reader.finish()).toBeUndefined()
  },
)

test('the record reader returns a number with 19 digits as a string', () => {
  // This is above 2^53, so as a JavaScript number it would be rounded.
  const id = '1798405870343000123'
  expect(createRecordReader().read(envelopeOf(`[{"id":${id}}]`))).toEqual([{ id }])
})
