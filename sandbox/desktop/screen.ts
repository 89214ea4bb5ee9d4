import type { Rectangle } from 'electron'
import { browser } from './chromium'

let workArea: Rectangle = { x: 0, y: 0, width: 0, height: 0 }

/** The screen can be asked at once, so its measures are read before the application is ready. */
export async function readScreen(): Promise<void> {
  const [page] = browser().pages()
  if (!page) return
  workArea = await page.evaluate(() => {
    const {
      availLeft = 0,
      availTop = 0,
      availWidth,
      availHeight,
    } = window.screen as Screen & { availLeft?: number; availTop?: number }
    return { x: availLeft, y: availTop, width: availWidth, height: availHeight }
  })
}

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
}
