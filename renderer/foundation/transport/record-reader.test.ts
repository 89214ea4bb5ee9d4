import { expect, test } from 'vitest'
import { createRecordReader } from './record-reader'

const records = ['}}{', '"}\\', '\\"{', '中\n😀', '\u2028\\\\'].map((text, id) => ({ id, held: [{ text }] }))
const envelopeOf = (data: unknown) => JSON.stringify({ code: '000000', data, more: { '{': '}' } })

test('an answer that is cut anywhere gives each record once, whatever that holds', () => {
  const answer = envelopeOf(JSON.stringify(records))
  for (let cut = 0; cut <= answer.length; cut++) {
    const reader = createRecordReader()
    const read = [answer.slice(0, cut), answer.slice(cut)].flatMap((part) => reader.read(part))
    expect(read).toEqual(records)
    expect(reader.finish()).toEqual({ code: '000000', more: { '{': '}' } })
  }
})

test.each([
  ['no data', null],
  ['an empty list', '[]'],
  ['a text of its own', '{"a":1}'],
  ['a list that breaks off', JSON.stringify(records).slice(0, -1)],
  ['a list with something between', '[{"a":1} {"a":2}]'],
  ['a list that ends in something else', '[{"a":1},2]'],
])('%s is left to be read as a whole', (_, data) => {
  const reader = createRecordReader()
  reader.read(envelopeOf(data))
  expect(reader.finish()).toBeUndefined()
})

test('a long number keeps its digits', () => {
  const id = '1798405870343000123'
  expect(createRecordReader().read(envelopeOf(`[{"id":${id}}]`))).toEqual([{ id }])
})
