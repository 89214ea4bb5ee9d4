import { windowManager } from './platform'

let lastMove: Promise<unknown> = Promise.resolve()

/**
 * Runs functions that minimise or show the window, one after the other. If a robot ends immediately after its
 * start, two of them could otherwise overlap, and the window would stay minimised.
 */
function runInOrder(action: () => unknown): void {
  lastMove = lastMove.then(action).catch(console.error)
}

/**
 * Minimises this window, so that the rest of the screen is visible to a running robot, or to the user who has
 * to select an element there.
 */
export const minimizeThisWindow = (): void => runInOrder(() => windowManager.minimizeWindow())

/** Shows this window again and maximises it. */
export const showThisWindowMaximized = (): void =>
  runInOrder(async () => {
    await windowManager.showWindow()
    await windowManager.maximizeWindow(true)
  })

/**
 * Shows this window, even if it is hidden or minimised. Called when the page has to ask the user something.
 */
export const bringThisWindowToFront = (): void =>
  runInOrder(async () => {
    if (await windowManager.isMinimized()) await windowManager.restoreWindow()
    await windowManager.showWindow()
  })

/** Restores this window from the taskbar without changing its size. */
export const restoreThisWindow = (): void => runInOrder(() => windowManager.restoreWindow())
