import { expect, test } from 'vitest'
import { calculateColumnWidthsInPercent } from './skeleton-columns'

test.each([
  [0, [100]],
  [1, [100]],
  [2, [40, 60]],
  [3, [40, 30, 30]],
  [4, [35, 21, 21, 21]],
  [5, [30, 17, 17, 17, 17]],
])('for %i columns, calculateColumnWidthsInPercent returns %j', (columns, widths) => {
  expect(calculateColumnWidthsInPercent(columns)).toEqual(widths)
})
