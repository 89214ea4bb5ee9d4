/** Size of the context menu in pixels, including a margin. */
const MENU_SIZE = { width: 200, height: 322 }
const MARGIN = 10

/**
 * Returns the position of the upper left corner of the context menu. The whole menu has to fit into the
 * window.
 */
export function getMenuPosition(
  pointer: { x: number; y: number },
  window: { width: number; height: number },
) {
  return {
    x:
      window.width - pointer.x >= MENU_SIZE.width
        ? pointer.x + MARGIN
        : Math.max(MARGIN, pointer.x - MENU_SIZE.width),
    y:
      window.height - pointer.y >= MENU_SIZE.height
        ? pointer.y
        : Math.max(MARGIN, pointer.y - MENU_SIZE.height),
  }
}
