/** What the menu needs beside and below the pointer. */
const ROOM = { width: 200, height: 322 }
const MARGIN = 10

/** The menu's upper left corner, so that it stays inside the window. */
export function menuPlace(pointer: { x: number; y: number }, window: { width: number; height: number }) {
  return {
    x: window.width - pointer.x >= ROOM.width ? pointer.x + MARGIN : Math.max(MARGIN, pointer.x - ROOM.width),
    y: window.height - pointer.y >= ROOM.height ? pointer.y : Math.max(MARGIN, pointer.y - ROOM.height),
  }
}
