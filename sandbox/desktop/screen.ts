import { minBy } from 'es-toolkit'
import type { Point, Rectangle } from 'electron'
import { browser } from './chromium'

interface Monitor {
  workArea: Rectangle
  /** How many of its pixels make one of the application's. */
  scale: number
}

let monitors: Monitor[] = []
let workArea: Rectangle = { x: 0, y: 0, width: 0, height: 0 }

/** Asks the page in which it runs. */
function ownMonitor() {
  const { availLeft, availTop, availWidth, availHeight } = window.screen
  return { availLeft, availTop, availWidth, availHeight, devicePixelRatio, isPrimary: true }
}

/** The screen can be asked at once, so its measures are read before the application is ready. */
export async function readScreen(): Promise<void> {
  const [page] = browser().pages()
  if (!page) return
  const cdp = await page.context().newCDPSession(page)
  // An older Chromium tells only of the page's own monitor.
  const { screenInfos } = await cdp.send('Emulation.getScreenInfos').catch(async () => ({
    screenInfos: [await page.evaluate(ownMonitor)],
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
  const beside = Math.max(x - point.x, 0, point.x - (x + width - 1))
  const above = Math.max(y - point.y, 0, point.y - (y + height - 1))
  return Math.hypot(beside, above)
}

/**
 * The pages of the sandbox's browser tell places in the pixels of the monitor on which they are. As on Windows, the
 * answer may hold fractions.
 */
function screenToDipPoint({ x, y }: Point): Point {
  const onEach = monitors.map(({ workArea, scale }) => {
    const point = { x: x / scale, y: y / scale }
    return { point, away: distance(workArea, point) }
  })
  return minBy(onEach, ({ away }) => away)?.point ?? { x, y }
}

const getDisplayNearestPoint = (point: Point) => ({
  workArea: minBy(monitors, (monitor) => distance(monitor.workArea, point))?.workArea ?? workArea,
})

/** Where a window of this size stands in the middle of the screen. */
export function centred(width: number, height: number): Rectangle {
  return {
    x: Math.round(workArea.x + (workArea.width - width) / 2),
    y: Math.round(workArea.y + (workArea.height - height) / 2),
    width,
    height,
  }
}

/** Where a window of this size stands in the corner in which most systems have their tray. */
export function besideTray(width: number, height: number): Rectangle {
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
