import { windowManager } from './platform'

let lastMove: Promise<unknown> = Promise.resolve()

/** Each move takes several calls to the shell: mixed, those of a short run would leave the window minimised. */
function move(action: () => unknown): void {
  lastMove = lastMove.then(action).catch(console.error)
}

/** Leaves the screen to a robot or a picker. */
export const stepAside = () => move(() => windowManager.minimizeWindow())

export const comeBack = () =>
  move(async () => {
    await windowManager.showWindow()
    await windowManager.maximizeWindow(true)
  })

/** For a question that waits in a window which may be hidden or minimised. */
export const comeForward = () =>
  move(async () => {
    if (await windowManager.isMinimized()) await windowManager.restoreWindow()
    await windowManager.showWindow()
  })

/** For a window that keeps its size. */
export const comeBackAsBefore = () => move(() => windowManager.restoreWindow())
