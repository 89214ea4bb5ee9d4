import { app, BrowserWindow, type Event } from 'electron'
import { autoUpdater } from 'electron-updater'
import { withTimeout } from '../base/with-timeout'
import { stopEngineForGood } from '../engine/control'
import { askMainPageToClose } from '../windows/page-consent'
import { removeTray, showMainWindow } from '../windows/tray'
import { getMainWindow } from '../windows/window-stack'
import { stopUpdateProbing } from './updates'

/**
 * If a signal ends the client, the page of the main window has this much time to save unsaved work or to ask
 * the user.
 */
const SIGNAL_TIMEOUT_MS = 10_000

let isQuitting = false
let isEngineStopped = false
let isRestartWanted = false
let isWindowsShuttingDown = false

/**
 * Stops the engine, then calls `end`, which quits the client. Does nothing if `mayLeave` resolves to false,
 * for example because the user wants to save something first.
 */
async function stopEngineThen(end: () => void, mayLeave = askMainPageToClose): Promise<void> {
  // Check `isQuitting` a second time: while this call was waiting for `mayLeave`, another call may have
  // started to quit the client.
  if (isQuitting || !(await mayLeave()) || isQuitting) return
  isQuitting = true
  removeTray()
  // Close all windows now: after the engine has stopped, the user could no longer save anything in them. But
  // if Windows is shutting down, keep them open, because Windows waits longer for programs with visible
  // windows.
  if (!isWindowsShuttingDown) for (const window of BrowserWindow.getAllWindows()) window.destroy()
  stopUpdateProbing()
  await stopEngineForGood()
  isEngineStopped = true
  end()
}

function exit(): void {
  if (isRestartWanted) app.relaunch()
  app.exit(0)
}

/**
 * Called when the client is about to quit. Prevents this until the page of the main window has agreed and the
 * engine has stopped.
 */
export function delayQuitUntilEngineStops(event: Event): void {
  if (isEngineStopped) return
  event.preventDefault()
  void stopEngineThen(exit)
}

/**
 * Called when the user has started the client a second time. Shows the main window or, if the client is about
 * to quit, starts the client again afterwards.
 */
export function showClientOnSecondStart(reopenMainWindow: () => void): void {
  // In development, the server that delivers the pages stops together with the client, so only an installed
  // client can start itself again.
  if (isQuitting) isRestartWanted = app.isPackaged
  else if (getMainWindow()) showMainWindow()
  // The user has closed the main window, but the client is still running because another window is open.
  else if (BrowserWindow.getAllWindows().length > 0) reopenMainWindow()
}

/**
 * Quits the client when its process receives a signal. There may be no user at the screen, so the client
 * quits after a timeout even if a question to the user is still open.
 */
export function quitOnSignals(): void {
  const mayLeaveWithTimeout = async () =>
    (await withTimeout(askMainPageToClose(), SIGNAL_TIMEOUT_MS).catch(() => true)) ?? true
  const onSignal = () => void stopEngineThen(exit, mayLeaveWithTimeout)
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, onSignal)
  // In development, `npm start` has a connection to this process. When `npm start` ends, the connection is
  // closed, and the client quits, too. On Windows, `npm start` also closes the connection to make the client
  // quit, because a signal would end the client immediately.
  process.on('disconnect', onSignal)
}

/**
 * Called when Windows wants to shut down or log the user off. Quits the client, but first saves unsaved work
 * or asks the user. Windows waits until the client has quit, and then continues by itself.
 */
export function quitBeforeSystemShutdown(event: Event): void {
  event.preventDefault()
  isWindowsShuttingDown = true
  // When the client quits, this `finally` is never reached. It only runs if the client continues to run, for
  // example because the user has cancelled quitting.
  void stopEngineThen(exit).finally(() => (isWindowsShuttingDown = false))
}

/**
 * Called when Windows is shutting down or logging the user off, and doesn't wait any longer. Quits the client
 * without asking the user anything.
 */
export function quitWithoutAsking(): void {
  void stopEngineThen(exit, async () => true)
}

/**
 * Quits the client and installs the downloaded update. The engine has to stop first, because the installer
 * also replaces the files of the engine.
 */
export function quitAndInstallUpdates(): void {
  void stopEngineThen(() => {
    // If the installer can't be started, restart the client, because its engine has already been stopped.
    autoUpdater.once('error', () => {
      app.relaunch()
      app.exit(0)
    })
    autoUpdater.quitAndInstall()
  })
}
