import { expect, test } from 'vitest'
import { parseTaggedText } from './tagged-text'

const element = '<tavrix data-type="e." data-value="Send">The button</tavrix>'

test.each([
  ['<p class="a">word&NBSP;</p><p><br></p>', [{ type: 'string', value: 'word ' }]],
  ['the data-value="x"', [{ type: 'string', value: 'the data-value="x"' }]],
  [
    `Click ${element}<tavrix data-type="p" data-value="sum">Sum</tavrix><P>now</P>`,
    [
      { type: 'string', value: 'Click ' },
      { type: 'ele', value: 'Send' },
      { type: 'other', value: 'sum' },
      { type: 'string', value: 'now' },
    ],
  ],
  ['<tavrix data-value="sum">Sum</tavrix>', [{ type: 'other', value: 'sum' }]],
])('%s is split into its values', (text, pieces) => {
  expect(parseTaggedText(text)).toEqual(pieces)
})

test('an element can be answered as an expression', () => {
  expect(parseTaggedText(element, false)).toEqual([{ type: 'ele', value: 'e["Send"]' }])
})
