import { expect, test } from 'vitest'
import { getMenuPosition } from './menu-position'
import { findNearestGap, calculateRowOffsets, getVisibleRange } from './row-layout'

// The five rows start at 0, 40, 120, 160 and 200 pixels.
const offsets = calculateRowOffsets([40, 80, 40, 40, 40], (height) => height)

test.each([
  ['rows that are cut off count', 39, 82, 0, [0, 3]],
  ['rows that only touch the edges do not', 40, 80, 0, [1, 2]],
  ['the buffer ends with the list', 120, 40, 3, [0, 5]],
  ['beyond the end of a list that has shrunk', 900, 100, 1, [4, 5]],
])('range: %s', (_, top, height, buffer, range) => {
  expect(getVisibleRange(offsets, top, height, buffer)).toEqual(range)
})

test('a drop goes to the nearer edge of the row under the pointer', () => {
  expect([0, 19, 21, 79, 81, 900].map((y) => findNearestGap(offsets, y))).toEqual([0, 0, 1, 1, 2, 5])
})

test.each([
  ['beside the pointer', { x: 100, y: 100 }, { x: 110, y: 100 }],
  ['to the left near the right edge', { x: 850, y: 100 }, { x: 650, y: 100 }],
  ['upwards near the bottom, but not out of the window', { x: 100, y: 300 }, { x: 110, y: 10 }],
])('the menu opens %s', (_, pointer, place) => {
  expect(getMenuPosition(pointer, { width: 1000, height: 500 })).toEqual(place)
})
