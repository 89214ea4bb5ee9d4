import { windowManager } from '@/foundation/platform/platform'

let lastMove: Promise<unknown> = Promise.resolve()

/** Each move takes several calls to the shell: mixed, those of a short run would leave the window minimised. */
function move(action: () => unknown): void {
  lastMove = lastMove.then(action).catch(console.error)
}

/** Leaves the screen to the robot. */
export const stepAside = () => move(() => windowManager.minimizeWindow())

export const comeBack = () =>
  move(async () => {
    await windowManager.showWindow()
    await windowManager.maximizeWindow(true)
  })
