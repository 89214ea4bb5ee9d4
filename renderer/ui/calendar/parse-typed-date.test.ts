/*
 * Checks that `parseTypedDate` accepts common spellings of a date and rejects incomplete,
 * impossible or contradictory ones. Rows with only a text leave `expected` undefined, which means
 * that nothing may be parsed.
 */
import { expect, test } from 'vitest'
import { parseTypedDate } from './parse-typed-date'

const midnight = '2024-06-07 00:00:00'

test.each([
  ...['2024-06-07', '2024-6-7', '2024/06/7', '2024.6.7', '2024年6月7日', '20240607', '6/7/2024'].map(
    (text) => [text, midnight],
  ),
  [' 2024/6/7  8:05 ', '2024-06-07 08:05:00'],
  ['2024-06-07 23:59:58', '2024-06-07 23:59:58'],
  ...['2024-6-7 3:30 PM', '2024年6月7日15:30', '2024-6-7 下午3:30', '２０２４－６－７　３：３０pm'].map(
    (text) => [text, '2024-06-07 15:30:00'],
  ),
  ['2024-6-7 12:05 AM', '2024-06-07 00:05:00'],
  ['2024-6-7 12:05 PM', '2024-06-07 12:05:00'],
  ...[
    '',
    '2024-06',
    '2024-06-0',
    '2024-02-30',
    '2024-06-07 8',
    '2024-06-07 24:00',
    '2024-6-7 3:30 or so',
    '2024-6-7 15:30 AM',
    '6-7',
    'tomorrow',
  ].map((text) => [text]),
])('for the text "%s", parseTypedDate returns %s', (text = '', expected) => {
  // The result must not depend on the field's format, whether the strict parse with it succeeds or
  // the patterns take over.
  for (const format of ['YYYY-MM-DD', 'YYYY/MM/DD HH:mm', 'YYYY-MM-DD HH:mm:ss']) {
    expect(parseTypedDate(text, format)?.format('YYYY-MM-DD HH:mm:ss')).toBe(expected)
  }
})
