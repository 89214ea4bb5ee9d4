import { app, BrowserWindow, type Event } from 'electron'
import { autoUpdater } from 'electron-updater'
import { withTimeout } from '../base/with-timeout'
import { stopEngineForGood } from '../engine/control'
import { mayLeaveMainPage } from '../windows/page-consent'
import { removeTray, showMainWindow } from '../windows/tray'
import { getMainWindow } from '../windows/window-stack'
import { stopUpdateProbing } from './updates'

/** Time to save, and for a user who is there to answer. */
const SIGNAL_LIMIT_MS = 10_000

let isQuitting = false
let isEngineStopped = false
let isWantedAgain = false
let isSessionEnding = false

/** The page needs the engine to save, so the engine stops last. */
async function stopEngineThen(end: () => void, mayLeave = mayLeaveMainPage): Promise<void> {
  // A further request may have got its consent first.
  if (isQuitting || !(await mayLeave()) || isQuitting) return
  isQuitting = true
  removeTray()
  // What was done there from now on would be lost, and the end of a run would bring back a hidden window.
  // At a shutdown, Windows is more patient with what can be seen.
  if (!isSessionEnding) for (const window of BrowserWindow.getAllWindows()) window.destroy()
  stopUpdateProbing()
  await stopEngineForGood()
  isEngineStopped = true
  end()
}

function exit(): void {
  if (isWantedAgain) app.relaunch()
  app.exit(0)
}

/** Holds requests to quit back until the page can be left and the engine has ended. */
export function onQuitRequest(event: Event): void {
  if (isEngineStopped) return
  event.preventDefault()
  void stopEngineThen(exit)
}

/** Whoever starts the client again wants to see it, also one that is just ending. */
export function onSecondStart(reopenMainWindow: () => void): void {
  // The pages of a development run end with it.
  if (isQuitting) isWantedAgain = app.isPackaged
  else if (getMainWindow()) showMainWindow()
  // Its user has closed it, and another window keeps the client running.
  else if (BrowserWindow.getAllWindows().length > 0) reopenMainWindow()
}

/** Whoever sends a signal may have nobody at the screen, and a question there must not hold the client for ever. */
export function quitOnSignals(): void {
  const mayLeaveByNow = async () =>
    (await withTimeout(mayLeaveMainPage(), SIGNAL_LIMIT_MS).catch(() => true)) ?? true
  const onSignal = () => void stopEngineThen(exit, mayLeaveByNow)
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, onSignal)
  // `npm start` has gone. On Windows, which knows no signals, it asks for the end in this way.
  process.on('disconnect', onSignal)
}

/** Windows goes on with its shutdown once the client has ended. */
export function onSessionQuery(event: Event): void {
  event.preventDefault()
  isSessionEnding = true
  // It comes to its own end only where the user would rather stay.
  void stopEngineThen(exit).finally(() => (isSessionEnding = false))
}

/** The user won't wait for the client any longer, nor answer its questions. */
export function onSessionEnd(): void {
  void stopEngineThen(exit, async () => true)
}

/** The installer replaces the engine's files too, so it comes after the engine's stop. */
export function quitAndInstallUpdates(): void {
  void stopEngineThen(() => {
    // Without its engine the client is of no use: where nothing can be installed, it starts anew.
    autoUpdater.once('error', () => {
      app.relaunch()
      app.exit(0)
    })
    autoUpdater.quitAndInstall()
  })
}
