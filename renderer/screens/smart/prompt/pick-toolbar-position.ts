import type { WebPath } from '@common/picker-protocol'
import { MENU_SIZE } from '@/app/smart-pick-menu'

/**
 * Returns where to display the toolbar for an element that the user has selected on a web page: below the
 * element if there is room, otherwise above it. The position is in device pixels. Undefined for elements
 * outside web pages.
 */
export function getPickToolbarPosition({ rect, win_rect: frame }: WebPath = {}, pixelRatio = 1) {
  if (!rect || !frame) return undefined
  const [width, height] = [MENU_SIZE.width * pixelRatio, MENU_SIZE.height * pixelRatio]
  const x = rect.right - width
  const fitsBelow =
    x >= 0 && rect.right <= frame.right && rect.bottom >= 0 && rect.bottom + height <= frame.bottom
  if (fitsBelow) return { x, y: rect.bottom }
  const y = rect.y < height ? rect.bottom : rect.y - height
  return { x: Math.min(Math.max(x, 0), frame.right - width), y: Math.min(y, frame.bottom - height) }
}
