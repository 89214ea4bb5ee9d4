import { screen, type BrowserWindow } from 'electron'
import type { WindowCorner } from '@common/windows'

export function resizeWindow(
  window: Pick<BrowserWindow, 'getBounds' | 'setBounds' | 'setSize'>,
  width: number,
  height: number,
  fixedCorner: WindowCorner = 'left_top',
): void {
  if (fixedCorner === 'left_top') return window.setSize(width, height)
  const { x, y, ...oldSize } = window.getBounds()
  // Change the size and the position in one step. In two steps, the window would visibly jump.
  window.setBounds({
    x: fixedCorner.startsWith('right') ? x + oldSize.width - width : x,
    y: fixedCorner.endsWith('bottom') ? y + oldSize.height - height : y,
    width,
    height,
  })
}

const clamp = (value: number, start: number, range: number) => Math.max(start, Math.min(value, start + range))

/**
 * Moves a window to a point in physical pixels. If a part of the window would be outside the monitor, the
 * window moves to the nearest position at which all of it is visible.
 */
export function moveWindowToPhysicalPoint(
  window: Pick<BrowserWindow, 'getBounds' | 'setPosition'>,
  x: number,
  y: number,
): void {
  const { x: left, y: top } = screen.screenToDipPoint({ x, y })
  // On a scaled monitor, `screenToDipPoint` can return fractions, but the functions below only accept
  // integers.
  const point = { x: Math.floor(left), y: Math.floor(top) }
  const { workArea } = screen.getDisplayNearestPoint(point)
  const { width, height } = window.getBounds()
  window.setPosition(
    clamp(point.x, workArea.x, workArea.width - width),
    clamp(point.y, workArea.y, workArea.height - height),
  )
}
