/*
 * Cuts one envelope at each index and checks the text recovered from every cut.
 */
import { expect, test } from 'vitest'
import { textInBeginning } from './answer-beginning'

test('an envelope that breaks off anywhere, also within an escape, gives the beginning of its text', () => {
  const data = 'a "b" \\ \u0001 中文\n'
  const envelope = JSON.stringify({ code: '000000', data, message: 'ok' })
  const texts = Array.from(envelope, (_, end) => textInBeginning(envelope.slice(0, end)))
  expect([...new Set(texts)]).toEqual(['', ...Array.from(data, (_, end) => data.slice(0, end + 1))])
  // A prefix sorts before its extensions, so this fails if a longer cut yields less text.
  expect(texts).toEqual(texts.toSorted())
})
