import { minBy } from 'es-toolkit'
import type { Point, Rectangle } from 'electron'
import { getBrowserContext } from './chromium'

interface Monitor {
  workArea: Rectangle
  /**
   * The device pixel ratio: how many physical pixels of the monitor correspond to one pixel of the
   * application.
   */
  scale: number
}

let monitors: Monitor[] = []
let workArea: Rectangle = { x: 0, y: 0, width: 0, height: 0 }

/** Runs in a page. Returns the data of the monitor that displays this page. */
function readOwnMonitor() {
  const { availLeft, availTop, availWidth, availHeight } = window.screen
  return { availLeft, availTop, availWidth, availHeight, devicePixelRatio, isPrimary: true }
}

/** Reads the data of all monitors in advance, because Electron's `screen` functions aren't asynchronous. */
export async function cacheMonitorData(): Promise<void> {
  const [page] = getBrowserContext().pages()
  if (!page) return
  const cdp = await page.context().newCDPSession(page)
  // An older Chromium doesn't know this command. In that case, only the data of one monitor is available.
  const { screenInfos } = await cdp.send('Emulation.getScreenInfos').catch(async () => ({
    screenInfos: [await page.evaluate(readOwnMonitor)],
  }))
  await cdp.detach()
  monitors = screenInfos.map(({ availLeft, availTop, availWidth, availHeight, devicePixelRatio }) => ({
    workArea: { x: availLeft, y: availTop, width: availWidth, height: availHeight },
    scale: devicePixelRatio,
  }))
  const primary = screenInfos.findIndex(({ isPrimary }) => isPrimary)
  workArea = monitors[primary]?.workArea ?? workArea
}

function distance({ x, y, width, height }: Rectangle, point: Point): number {
  const horizontal = Math.max(x - point.x, 0, point.x - (x + width - 1))
  const vertical = Math.max(y - point.y, 0, point.y - (y + height - 1))
  return Math.hypot(horizontal, vertical)
}

/**
 * Converts a position on the screen from physical pixels of the monitor to pixels of the application, which
 * are larger on a scaled monitor. As on Windows, the result may contain fractions.
 */
function screenToDipPoint({ x, y }: Point): Point {
  const candidates = monitors.map(({ workArea, scale }) => {
    const point = { x: x / scale, y: y / scale }
    return { point, away: distance(workArea, point) }
  })
  return minBy(candidates, ({ away }) => away)?.point ?? { x, y }
}

const getDisplayNearestPoint = (point: Point) => ({
  workArea: minBy(monitors, (monitor) => distance(monitor.workArea, point))?.workArea ?? workArea,
})

/** Returns the bounds of a window of this size in the centre of the primary monitor. */
export function getCentredBounds(width: number, height: number): Rectangle {
  return {
    x: Math.round(workArea.x + (workArea.width - width) / 2),
    y: Math.round(workArea.y + (workArea.height - height) / 2),
    width,
    height,
  }
}

/**
 * Returns the bounds of a window of this size in the bottom right corner of the primary monitor, where most
 * systems show the tray.
 */
export function getTrayBounds(width: number, height: number): Rectangle {
  return {
    x: workArea.x + workArea.width - width,
    y: workArea.y + workArea.height - height,
    width,
    height,
  }
}

export const screen = {
  getPrimaryDisplay: () => ({ workArea }),
  getDisplayNearestPoint,
  screenToDipPoint,
}
