import { app, type Event } from 'electron'
import { autoUpdater } from 'electron-updater'
import { stopEngineForGood } from './engine/control'
import { stopUpdateProbing } from './updates'

let isQuitting = false

async function stopEngineThen(end: () => void): Promise<void> {
  isQuitting = true
  stopUpdateProbing()
  await stopEngineForGood()
  end()
}

/** Holds the first request to quit back until the engine has been asked to stop. */
export function onQuitRequest(event: Event): void {
  if (isQuitting) return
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
