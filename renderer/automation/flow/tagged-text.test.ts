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
])('parseTaggedText returns the plain texts and values in the HTML text %s', (text, pieces) => {
  expect(parseTaggedText(text)).toEqual(pieces)
})

test('if plainElementRefs is false, parseTaggedText returns elements as code, such as e["Send"]', () => {
  expect(parseTaggedText(element, false)).toEqual([{ type: 'ele', value: 'e["Send"]' }])
})
