/*
 * Checks the coordinates calculated for named positions and for explicit ones, first on a work
 * area that starts at 0, then on one that is shifted.
 */
import { expect, test } from 'vitest'
import { calculateWindowPosition } from './window-position'

const screen = { x: 0, y: 0, width: 1920, height: 1040 }

// Windows keep 2 pixels from the edge unless `offset` is given: 1920 - 580 - 2 = 1338, but 1920 -
// 392 - 40 = 1488. A named position overrides x and y, and x without y gives undefined.
test.each([
  [
    { position: 'right_top', width: 580, height: 480 },
    { x: 1338, y: 2 },
  ],
  [
    { position: 'left_bottom', width: 580, height: 480 },
    { x: 2, y: 558 },
  ],
  [
    { position: 'right_center', offset: 40, width: 392, height: 572 },
    { x: 1488, y: 234 },
  ],
  [
    { position: 'center', width: 800, height: 600 },
    { x: 560, y: 220 },
  ],
  [
    { position: 'top_center', width: 2001, height: 600 },
    { x: -40, y: 2 },
  ],
  [
    { position: 'left_top', x: 50, y: 60, width: 800, height: 600 },
    { x: 2, y: 2 },
  ],
  [
    { x: 50, y: 60, width: 800, height: 600 },
    { x: 50, y: 60 },
  ],
  [{ x: 50, width: 800, height: 600 }, undefined],
] as const)('for the window options %o, calculateWindowPosition returns %o', (placement, expected) => {
  expect(calculateWindowPosition(placement, screen)).toEqual(expected)
})

test.each([
  ['left_top', { x: 62, y: 42 }],
  ['right_bottom', { x: 1118, y: 558 }],
  ['top_center', { x: 590, y: 42 }],
  ['center', { x: 590, y: 300 }],
] as const)(
  "if the position is %s, calculateWindowPosition doesn't place the window under the taskbar",
  (position, expected) => {
    // The origin has to be added: the left edge becomes 60 + 2 = 62, and the centre 60 + (1860 -
    // 800) / 2 = 590.
    const workArea = { x: 60, y: 40, width: 1860, height: 1000 }
    expect(calculateWindowPosition({ position, width: 800, height: 480 }, workArea)).toEqual(expected)
  },
)
