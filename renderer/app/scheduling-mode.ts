import type { TrayStatus } from '@common/app'
import {
  endSchedulingMode,
  startSchedulingMode,
  stopSchedulingTask,
  type TerminalOptions,
} from '@/api/engine/executor'
import { patiently } from '@/api/request'
import { ignoreTold } from '@/foundation/page/failures'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import { listenToShell } from '@/foundation/platform/shell-events'
import { storage } from '@/foundation/platform/storage'
import { RELOGIN_CODES } from '@/foundation/transport/codes'
import { RequestError } from '@/foundation/transport/request-error'
import { useAppModeStore } from './app-mode-store'

/** Present while the tray is in scheduling mode, which outlives the page; tells whether the desktop is watched. */
const WATCHED_KEY = 'schedulingModeWatched'

export const isInSchedulingMode = () => storage.get(WATCHED_KEY, 'sessionStorage') !== null

export function showTaskStatus(status: TrayStatus): void {
  void utilsManager.invoke('tray_change', { mode: 'scheduling', status })
}

export async function enterSchedulingMode(options: TerminalOptions): Promise<void> {
  await startSchedulingMode(options)
  storage.set(WATCHED_KEY, options.start_watch, 'sessionStorage')
  useAppModeStore().setAppMode('scheduling')
  void windowManager.hideWindow()
  showTaskStatus('idle')
}

/** Once the engine is out of it. */
export function leaveSchedulingMode(): void {
  storage.remove(WATCHED_KEY, 'sessionStorage')
  useAppModeStore().setAppMode('normal')
  void utilsManager.invoke('tray_change', { mode: 'normal' })
  void windowManager.showWindow()
}

/** What the last engine ran has ended with it. */
export function forgetLastTask(): void {
  if (isInSchedulingMode()) showTaskStatus('idle')
}

async function startAgain(): Promise<void> {
  const isWatched = storage.get(WATCHED_KEY, 'sessionStorage')
  if (isWatched === null) return
  await startSchedulingMode({ start_watch: isWatched === 'true' })
  useAppModeStore().setAppMode('scheduling')
}

/** Takes an engine that has started since, or a new session, into scheduling mode too. */
export async function resumeSchedulingMode(): Promise<void> {
  try {
    await patiently(startAgain)
  } catch (failure) {
    // It is tried again with the next engine, or after the sign-in that the page is on its way to.
    const mayWorkLater =
      failure instanceof RequestError && (failure.mayPass || RELOGIN_CODES.includes(failure.code))
    if (mayWorkLater) return
    leaveSchedulingMode()
    ignoreTold(failure)
  }
}

function obey(
  command: 'stop_task' | 'exit_scheduling_mode',
  request: () => Promise<void>,
  showDone: () => void,
): void {
  listenToShell(command, async () => {
    console.log(command)
    try {
      await request()
      showDone()
    } catch (failure) {
      // Nobody would see the reason in a hidden window.
      void windowManager.showWindow()
      ignoreTold(failure)
    }
  })
}

/** In scheduling mode the window is hidden: whatever page it has, the tray stops what runs, and leads back. */
export function obeyTray(): void {
  obey('stop_task', stopSchedulingTask, () => showTaskStatus('idle'))
  obey('exit_scheduling_mode', endSchedulingMode, leaveSchedulingMode)
}
