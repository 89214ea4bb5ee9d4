import { app, BrowserWindow, type Event } from 'electron'
import { autoUpdater } from 'electron-updater'
import { withTimeout } from '../base/with-timeout'
import { stopEngineForGood } from '../engine/control'
import { askToLeaveMainPage } from '../windows/page-consent'
import { removeTray, showMainWindow } from '../windows/tray'
import { getMainWindow } from '../windows/window-stack'
import { stopUpdateProbing } from './updates'

/** When a signal ends the client, the page has this much time to save its changes and to ask the user. */
const SIGNAL_TIMEOUT_MS = 10_000

let isQuitting = false
let isEngineStopped = false
let isRestartWanted = false
let isWindowsShuttingDown = false

/**
 * Quits the client: asks the main page for its consent, stops the engine and calls `end`. The engine stops
 * last, because the page needs it to save.
 */
async function stopEngineThen(end: () => void, mayLeave = askToLeaveMainPage): Promise<void> {
  // Check `isQuitting` again: while this request waited for the consent, another one may have got it.
  if (isQuitting || !(await mayLeave()) || isQuitting) return
  isQuitting = true
  removeTray()
  // Close all windows before the engine stops: changes in them would be lost from now on, and the end of a
  // run would show a hidden window again. When Windows shuts down, keep them open, because Windows waits
  // longer for programs with visible windows.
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

/** Delays a request to quit until the main page has agreed and the engine has stopped. */
export function delayQuitUntilEngineStops(event: Event): void {
  if (isEngineStopped) return
  event.preventDefault()
  void stopEngineThen(exit)
}

/**
 * The user has started the client a second time: show the main window. If the client is
 * quitting, start it again afterwards.
 */
export function showRunningClient(reopenMainWindow: () => void): void {
  // In development, the page server stops together with the client, so only a
  // packaged client can restart itself.
  if (isQuitting) isRestartWanted = app.isPackaged
  else if (getMainWindow()) showMainWindow()
  // The user has closed the main window, but another window still keeps the client running.
  else if (BrowserWindow.getAllWindows().length > 0) reopenMainWindow()
}

/**
 * Quits the client when it receives a signal. There may be no user at the screen, so the client quits after a
 * timeout even if a question to the user is still open.
 */
export function quitOnSignals(): void {
  const mayLeaveWithTimeout = async () =>
    (await withTimeout(askToLeaveMainPage(), SIGNAL_TIMEOUT_MS).catch(() => true)) ?? true
  const onSignal = () => void stopEngineThen(exit, mayLeaveWithTimeout)
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, onSignal)
  // `npm start` has closed its connection to the shell, because it has ended or wants the client to quit. On
  // Windows, this replaces signals.
  process.on('disconnect', onSignal)
}

/**
 * Windows wants to shut down or log the user off. Delay this until the client has quit:
 * Windows continues by itself then.
 */
export function quitBeforeShutdown(event: Event): void {
  event.preventDefault()
  isWindowsShuttingDown = true
  // `finally` only runs if the client doesn't quit, for example because the user has cancelled.
  void stopEngineThen(exit).finally(() => (isWindowsShuttingDown = false))
}

/**
 * Windows is shutting down or logging the user off, and doesn't wait any
 * longer: quit without asking anything.
 */
export function quitWithoutAsking(): void {
  void stopEngineThen(exit, async () => true)
}

/**
 * Quits the client and installs the downloaded update. The engine has to stop first, because the
 * installer replaces its files too.
 */
export function quitAndInstallUpdates(): void {
  void stopEngineThen(() => {
    // If the installation fails, restart the client, because its engine has already been stopped.
    autoUpdater.once('error', () => {
      app.relaunch()
      app.exit(0)
    })
    autoUpdater.quitAndInstall()
  })
}
