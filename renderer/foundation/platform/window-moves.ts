import { windowManager } from './platform'

let lastMove: Promise<unknown> = Promise.resolve()

/**
 * Runs actions on the window one after the other. Each action calls the shell several times. If the actions
 * at the start and the end of a short run overlapped, the window would stay minimised.
 */
function runInOrder(action: () => unknown): void {
  lastMove = lastMove.then(action).catch(console.error)
}

/** Minimises this window, so that a robot or the user who picks an element can use the screen. */
export const minimizeThisWindow = () => runInOrder(() => windowManager.minimizeWindow())

/** Shows this window again and maximises it. */
export const showThisWindowMaximized = () =>
  runInOrder(async () => {
    await windowManager.showWindow()
    await windowManager.maximizeWindow(true)
  })

/** Shows this window, even if it was hidden or minimised, because its page has a question for the user. */
export const bringThisWindowToFront = () =>
  runInOrder(async () => {
    if (await windowManager.isMinimized()) await windowManager.restoreWindow()
    await windowManager.showWindow()
  })

/** Restores this window from the taskbar without changing its size. */
export const restoreThisWindow = () => runInOrder(() => windowManager.restoreWindow())
