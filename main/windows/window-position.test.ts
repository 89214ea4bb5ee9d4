import { expect, test } from 'vitest'
import { windowPosition } from './window-position'

const screen = { width: 1920, height: 1040 }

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
] as const)('%o stands at %o', (placement, expected) => {
  expect(windowPosition(placement, screen)).toEqual(expected)
})
