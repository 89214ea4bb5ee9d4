/*
 * Turns a named position into the top-left corner of a window inside the work area. The four
 * corners keep a gap of `MARGIN` to both edges, `right_center` uses `offset` as its gap, and
 * without a known position `x` and `y` decide.
 */
import type { SubWindowOptions, WorkArea } from '@common/windows'

const MARGIN = 2

type Placement = Pick<SubWindowOptions, 'position' | 'offset' | 'x' | 'y'> & { width: number; height: number }

/** Returns the position of a new window on the screen, or undefined if Electron should centre the window. */
export function calculateWindowPosition(
  { position, offset = 0, x, y, width, height }: Placement,
  workArea: WorkArea,
): { x: number; y: number } | undefined {
  const left = workArea.x + MARGIN
  const top = workArea.y + MARGIN
  const right = workArea.x + workArea.width - width
  const bottom = workArea.y + workArea.height - height
  // `right` and `bottom` already have the window's size subtracted. With an area from 0 to 1920
  // and a width of 400, `right` is 1520 and `middle.x` 760.
  const middle = { x: Math.round((workArea.x + right) / 2), y: Math.round((workArea.y + bottom) / 2) }
  switch (position) {
    case 'left_top':
      return { x: left, y: top }
    case 'right_top':
      return { x: right - MARGIN, y: top }
    case 'left_bottom':
      return { x: left, y: bottom - MARGIN }
    case 'right_bottom':
      return { x: right - MARGIN, y: bottom - MARGIN }
    case 'top_center':
      return { x: middle.x, y: top }
    case 'center':
      return middle
    case 'right_center':
      return { x: right - offset, y: middle.y }
    default:
      return x === undefined || y === undefined ? undefined : { x: Math.round(x), y: Math.round(y) }
  }
}
