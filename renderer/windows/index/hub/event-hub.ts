import { endSchedulingMode, stopSchedulingTask } from '@/api/engine/executor'
import { useAppConfigStore } from '@/app/app-config'
import { useAppModeStore } from '@/app/app-mode-store'
import { ignoreTold } from '@/foundation/page/failures'
import { utilsManager } from '@/foundation/platform/platform'
import { listenToEngine, listenToShell } from '@/foundation/platform/shell-events'
import { attempt } from 'es-toolkit'
import { onEngineEvent } from './engine-events'
import { onWindowMessage } from './window-messages'

/** Turns all that the shell pushes to the main window into actions of its page. */
export function useEventHub(): void {
  const appConfig = useAppConfigStore()

  listenToEngine(onEngineEvent)
  listenToShell('w2w', onWindowMessage)

  // In scheduling mode the window is hidden: the tray stops what runs, and leads back.
  listenToShell('exit_scheduling_mode', () => {
    console.log('exit_scheduling_mode')
    useAppModeStore().setAppMode('normal')
    endSchedulingMode().catch(ignoreTold)
  })
  listenToShell('stop_task', () => {
    console.log('stop_task')
    stopSchedulingTask().catch(ignoreTold)
    void utilsManager.invoke('tray_change', { mode: 'scheduling', status: 'idle' })
  })

  listenToShell('update-available', appConfig.onUpdaterAvailable)
  listenToShell('update-downloaded', () => appConfig.onUpdaterDownloaded())
  listenToShell('update-error', appConfig.onUpdaterError)
  listenToShell('download-progress', (text) => {
    const [, progress] = attempt(() => JSON.parse(text))
    if (progress) appConfig.onUpdaterProgress(progress)
  })
}
