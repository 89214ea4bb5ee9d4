import { useAppConfigStore } from '@/app/app-config'
import { handleTrayCommands } from '@/app/scheduling-mode'
import { listenToEngine, listenToShell } from '@/foundation/platform/shell-events'
import { attempt } from 'es-toolkit'
import { handleEngineEvent, rememberWhetherLogWasSeen } from './engine-events'
import { handleWindowMessage } from './window-messages'

/**
 * Handles what Electron's main process sends to the main window: events of the engine, messages of other
 * windows, commands of the tray menu and the progress of updates. The request to close the page is handled in
 * `exits.ts`.
 */
export function handleMainProcessMessages(): void {
  const appConfig = useAppConfigStore()

  listenToEngine(handleEngineEvent)
  rememberWhetherLogWasSeen()
  listenToShell('w2w', handleWindowMessage)
  handleTrayCommands()

  listenToShell('update-available', appConfig.onUpdaterAvailable)
  listenToShell('update-downloaded', () => appConfig.onUpdaterDownloaded())
  listenToShell('update-error', appConfig.onUpdaterError)
  listenToShell('download-progress', (text) => {
    const [, progress] = attempt(() => JSON.parse(text))
    if (progress) appConfig.onUpdaterProgress(progress)
  })
}
