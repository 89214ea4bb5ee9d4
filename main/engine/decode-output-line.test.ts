import { expect, test } from 'vitest'
import { decodeOutputLine } from './decode-output-line'

test.each([
  ['UTF-8', Buffer.from('找不到文件: 报表.xlsx')],
  [
    'the default encoding of Chinese Windows',
    Buffer.from('d5d2b2bbb5bdcec4bcfe3a20b1a8b1ed2e786c7378', 'hex'),
  ],
])('decodeOutputLine returns the text of a line that is encoded in %s', (_encoding, line) => {
  expect(decodeOutputLine(line)).toBe('找不到文件: 报表.xlsx')
})
