/*
 * Checks where windows end up after a move or a resize, using a simulated row of three monitors
 * and a fake window that only stores its bounds. The fake `screen` converts physical pixels to
 * Electron's scaled coordinates, and the code under test then clamps the result to a work area.
 * Each test reads the final bounds back from the fake window.
 */
import type { Point, Rectangle } from 'electron'
import { expect, test, vi } from 'vitest'
import { moveWindowToPhysicalPoint, resizeWindow } from './moves'

vi.mock('electron', () => {
  // The display of a notebook, scaled to 150 %, between two larger monitors without scaling. `start` is the
  // position of a display's left edge in physical pixels.
  const left = { start: -1920, workArea: { x: -1920, y: 0, width: 1920, height: 1080 }, scale: 1 }
  // In physical pixels, the notebook is 1280 * 1.5 = 1920 wide, so the right monitor starts at
  // 1920 there, but at 1280 in scaled coordinates.
  const notebook = { start: 0, workArea: { x: 0, y: 0, width: 1280, height: 672 }, scale: 1.5 }
  const right = { start: 1920, workArea: { x: 1280, y: 0, width: 1920, height: 1080 }, scale: 1 }
  const screen = {
    screenToDipPoint({ x, y }: Point) {
      // The order matters: `find` takes the first display that starts at or before x, so the
      // rightmost one has to come first.
      const { start, workArea, scale } = [right, notebook].find((display) => display.start <= x) ?? left
      return { x: workArea.x + (x - start) / scale, y: y / scale }
    },
    // Unlike above, the point is already scaled here, so it is compared with `workArea.x` and not
    // with `start`.
    getDisplayNearestPoint: ({ x }: Point) =>
      [right, notebook].find(({ workArea }) => workArea.x <= x) ?? left,
  }
  return { screen }
})

function windowAt(bounds: Rectangle) {
  const change = (changed: Partial<Rectangle>) => {
    // Electron only accepts integers.
    expect(Object.values(changed).every(Number.isInteger)).toBe(true)
    Object.assign(bounds, changed)
  }
  return {
    getBounds: () => ({ ...bounds }),
    setBounds: change,
    setPosition: (x: number, y: number) => change({ x, y }),
    setSize: (width: number, height: number) => change({ width, height }),
  }
}

// On the notebook, 310 / 1.5 = 206.67 is rounded down to 206. On the taskbar, 1070 / 1.5 gives
// 713, which is clamped to 672 - 20 = 652.
test.each([
  ['on the notebook', [310, 120], [206, 80]],
  ['on the right monitor', [2430, 470], [1790, 470]],
  ['on the left monitor', [-990, 470], [-990, 470]],
  ['above the screen', [310, -25], [206, 0]],
  ['near the right edge of the screen', [3835, 470], [3180, 470]],
  ['beyond the left edge of the screen', [-1925, 470], [-1920, 470]],
  ['on the taskbar', [310, 1070], [206, 652]],
])(
  'moveWindowToPhysicalPoint keeps the whole window visible if the point is %s',
  (_title, [x, y], position) => {
    const window = windowAt({ x: 0, y: 0, width: 20, height: 20 })
    moveWindowToPhysicalPoint(window, Number(x), Number(y))
    expect([window.getBounds().x, window.getBounds().y]).toEqual(position)
  },
)

test.each([
  [undefined, { x: 700, y: 500 }],
  ['right_top', { x: 320, y: 500 }],
  ['left_bottom', { x: 700, y: 120 }],
  ['right_bottom', { x: 320, y: 120 }],
] as const)(
  'if the caller passes the corner %s, resizeWindow keeps this corner in place (default: left_top)',
  (corner, position) => {
    // With a fixed right edge, growing from 20 to 400 moves x to 700 + 20 - 400 = 320. Shrinking
    // moves it back to 700.
    const small = { x: 700, y: 500, width: 20, height: 20 }
    // The fake window changes the object that it gets, so it needs a copy. Otherwise the last
    // comparison would compare `small` with itself.
    const window = windowAt({ ...small })
    resizeWindow(window, 400, 400, corner)
    expect(window.getBounds()).toEqual({ ...position, width: 400, height: 400 })
    resizeWindow(window, 20, 20, corner)
    expect(window.getBounds()).toEqual(small)
  },
)
