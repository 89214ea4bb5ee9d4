import { screen, type BrowserWindow } from 'electron'
import type { WindowCorner } from '@common/windows'

export function resize(
  window: Pick<BrowserWindow, 'getBounds' | 'setBounds' | 'setSize'>,
  width: number,
  height: number,
  corner: WindowCorner = 'left_top',
): void {
  if (corner === 'left_top') return window.setSize(width, height)
  const { x, y, ...former } = window.getBounds()
  // Size and place in one step: between two, the pointer would leave what it rests on.
  window.setBounds({
    x: corner.startsWith('right') ? x + former.width - width : x,
    y: corner.endsWith('bottom') ? y + former.height - height : y,
    width,
    height,
  })
}

const within = (place: number, start: number, room: number) => Math.max(start, Math.min(place, start + room))

/** Moves a window to a point in the pixels of the monitors, or as near to it as it can be seen whole. */
export function moveToDevicePoint(
  window: Pick<BrowserWindow, 'getBounds' | 'setPosition'>,
  x: number,
  y: number,
): void {
  const { x: left, y: top } = screen.screenToDipPoint({ x, y })
  // On a scaled monitor it answers fractions, and windows take whole numbers only.
  const point = { x: Math.floor(left), y: Math.floor(top) }
  const { workArea } = screen.getDisplayNearestPoint(point)
  const { width, height } = window.getBounds()
  window.setPosition(
    within(point.x, workArea.x, workArea.width - width),
    within(point.y, workArea.y, workArea.height - height),
  )
}
