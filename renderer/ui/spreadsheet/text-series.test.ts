/*
 * Checks how texts are continued as a series, forwards and backwards, by counting up a date or
 * else the last number in each text.
 */
import { expect, test } from 'vitest'
import { extendTextSeries } from './text-series'

// 1-2, 1-4, 1-5 has the steps 2 and 1, so its texts are repeated instead.
test.each([
  [['330102198805061517'], ['330102198805061518', '330102198805061519']],
  [
    ['11010119900307129998', '11010119900307129999'],
    ['11010119900307130000', '11010119900307130001'],
  ],
  [['0599'], ['0600', '0601']],
  [
    ['No. 1 b', 'No. 3 b'],
    ['No. 5 b', 'No. 7 b'],
  ],
  [
    ['1-2', '1-4', '1-5'],
    ['1-2', '1-4'],
  ],
  [['2024-02-28'], ['2024-02-29', '2024-03-01']],
  [
    ['2024/2/27', '2024/2/29'],
    ['2024/3/2', '2024/3/4'],
  ],
  [['2024-12-31 08:30:00'], ['2025-01-01 08:30:00', '2025-01-02 08:30:00']],
])('extendTextSeries continues the series %j with %j', (texts, expected) => {
  expect(extendTextSeries(texts, 2)).toEqual(expected)
})

test('extendTextSeries returns the texts before a series if isBackwards is true', () => {
  // The reversed texts give the step -2, so 0573, 0571 leads to 0569, 0567, which is reversed
  // again into sheet order.
  expect(extendTextSeries(['0571', '0573'], 2, true)).toEqual(['0567', '0569'])
})
