import { expect, test } from 'vitest'
import { getMenuPosition } from './menu-position'
import { findNearestGap, calculateRowOffsets, getVisibleRange } from './row-layout'

// The five rows start at 0, 40, 120, 160 and 200 pixels.
const offsets = calculateRowOffsets([40, 80, 40, 40, 40], (height) => height)

test.each([
  // Partly visible rows are included.
  [39, 82, 0, [0, 3]],
  // Rows that only touch the edges of the visible area are not included.
  [40, 80, 0, [1, 2]],
  // The buffer ends with the last row.
  [120, 40, 3, [0, 5]],
  // The list has become shorter, and now ends above the scroll position.
  [900, 100, 1, [4, 5]],
])(
  'for the scroll position %i, the height %i and %i buffer rows, getVisibleRange returns %j',
  (top, height, buffer, range) => {
    expect(getVisibleRange(offsets, top, height, buffer)).toEqual(range)
  },
)

test('findNearestGap returns the index of the gap between rows that is nearest to the pointer', () => {
  expect([0, 19, 21, 79, 81, 900].map((y) => findNearestGap(offsets, y))).toEqual([0, 0, 1, 1, 2, 5])
})

test.each([
  [
    { x: 100, y: 100 },
    { x: 110, y: 100 },
  ],
  // Near the right edge of the window, the menu opens to the left of the pointer.
  [
    { x: 850, y: 100 },
    { x: 650, y: 100 },
  ],
  // Near the bottom, the menu opens upwards, but stays inside the window.
  [
    { x: 100, y: 300 },
    { x: 110, y: 10 },
  ],
])(
  'for the mouse position %j in a window of 1000 x 500 pixels, the context menu opens at %j',
  (pointer, position) => {
    expect(getMenuPosition(pointer, { width: 1000, height: 500 })).toEqual(position)
  },
)
