import { app, type Event } from 'electron'
import { autoUpdater } from 'electron-updater'
import { withTimeout } from '../base/with-timeout'
import { stopEngineForGood } from '../engine/control'
import { mayLeaveMainPage, release } from '../windows/page-consent'
import { getMainWindow } from '../windows/window-stack'
import { stopUpdateProbing } from './updates'

/** Time to save, and for a user who is there to answer. */
const SIGNAL_LIMIT_MS = 10_000

let isQuitting = false

/** The page needs the engine to save, so the engine stops last. */
async function stopEngineThen(end: () => void, mayLeave = mayLeaveMainPage): Promise<void> {
  // A further request may have got its consent first.
  if (!(await mayLeave()) || isQuitting) return
  isQuitting = true
  const window = getMainWindow()
  if (window) release(window)
  stopUpdateProbing()
  await stopEngineForGood()
  end()
}

/** Holds requests to quit back until the page can be left and the engine has been asked to stop. */
export function onQuitRequest(event: Event): void {
  if (isQuitting) return
  event.preventDefault()
  void stopEngineThen(() => app.exit(0))
}

/** Whoever sends a signal may have nobody at the screen, and a question there must not hold the client for ever. */
export function quitOnSignals(): void {
  const mayLeaveByNow = () => withTimeout(mayLeaveMainPage(), SIGNAL_LIMIT_MS).catch(() => true)
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => void stopEngineThen(() => app.exit(0), mayLeaveByNow))
  }
}

/** Windows goes on with its shutdown once the client has ended. */
export function onSessionEnd(event: Event): void {
  event.preventDefault()
  void stopEngineThen(() => app.exit(0))
}

/** The installer replaces the engine's files too, so it comes after the engine's stop. */
export function quitAndInstallUpdates(): void {
  void stopEngineThen(() => {
    // Without its engine the client is of no use, even if the installer can't be started.
    autoUpdater.once('error', () => app.exit(0))
    autoUpdater.quitAndInstall()
  })
}
