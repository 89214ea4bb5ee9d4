import type { TrayStatus } from '@common/app'
import {
  endSchedulingMode,
  startSchedulingMode,
  stopSchedulingTask,
  type TerminalOptions,
} from '@/api/engine/executor'
import { retryUntilAvailable } from '@/api/request'
import { shared } from '@/foundation/helpers/promises'
import { ignoreReportedFailure } from '@/foundation/page/failures'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import { listenToShell } from '@/foundation/platform/shell-events'
import { storage } from '@/foundation/platform/storage'
import { RELOGIN_CODES } from '@/foundation/transport/codes'
import { RequestError } from '@/foundation/transport/request-error'
import { useAppModeStore } from './app-mode-store'

/**
 * Session storage key. The entry exists as long as the client is in scheduling mode, even if another page is
 * opened.
 */
const MODE_KEY = 'schedulingMode'

interface SchedulingMode {
  options: TerminalOptions
  /**
   * The id of the account and workspace that have started scheduling mode. If somebody else signs in, this
   * computer must not run tasks for them, so scheduling mode ends.
   */
  owner: string | undefined
}

const readSchedulingMode = (): SchedulingMode | null =>
  JSON.parse(storage.get(MODE_KEY, 'sessionStorage') ?? 'null')

export const isInSchedulingMode = () => readSchedulingMode() !== null

export function showTaskStatusInTray(status: TrayStatus): void {
  void utilsManager.invoke('tray_change', { mode: 'scheduling', status })
}

export async function enterSchedulingMode(mode: SchedulingMode): Promise<void> {
  await startSchedulingMode(mode.options)
  storage.set(MODE_KEY, JSON.stringify(mode), 'sessionStorage')
  useAppModeStore().setAppMode('scheduling')
  void windowManager.hideWindow()
  showTaskStatusInTray('idle')
}

/** Returns the client to normal mode. Call this after the engine has left scheduling mode. */
export function returnToNormalMode(): void {
  storage.remove(MODE_KEY, 'sessionStorage')
  useAppModeStore().setAppMode('normal')
  void utilsManager.invoke('tray_change', { mode: 'normal' })
  void windowManager.showWindow()
}

/**
 * Ends scheduling mode, for instance when the user signs out. The client returns to normal mode even if the
 * engine doesn't respond.
 */
export const forceEndSchedulingMode = shared(async () => {
  if (!isInSchedulingMode()) return
  await retryUntilAvailable(endSchedulingMode).catch(ignoreReportedFailure)
  returnToNormalMode()
})

/** Ends scheduling mode, unless this account and workspace have started it. */
export async function endSchedulingModeOfOtherUsers(ownerId: string): Promise<void> {
  if (readSchedulingMode()?.owner !== ownerId) await forceEndSchedulingMode()
}

/**
 * Called when a new engine has started. The last task has ended together with the old engine, so the tray
 * must not show it as running any more.
 */
export function clearTaskStatusInTray(): void {
  if (isInSchedulingMode()) showTaskStatusInTray('idle')
}

async function restartSchedulingMode(ownerId: string): Promise<void> {
  const mode = readSchedulingMode()
  if (mode?.owner !== ownerId) return
  await startSchedulingMode(mode.options)
  useAppModeStore().setAppMode('scheduling')
}

/**
 * If this account and workspace have started scheduling mode, puts the engine into this mode again. Call this
 * after the engine has restarted or the user has signed in again.
 */
export async function resumeSchedulingMode(ownerId: string): Promise<void> {
  try {
    await retryUntilAvailable(() => restartSchedulingMode(ownerId))
  } catch (failure) {
    // Stay in scheduling mode if the failure is temporary or the session has expired. This function is called
    // again after the next start of the engine, or after the next sign-in.
    const mayWorkLater =
      failure instanceof RequestError && (failure.isTemporary || RELOGIN_CODES.includes(failure.code))
    if (mayWorkLater) return
    returnToNormalMode()
    ignoreReportedFailure(failure)
  }
}

function handleTrayCommand(
  command: 'stop_task' | 'exit_scheduling_mode',
  sendRequest: () => Promise<void>,
  onSuccess: () => void,
): void {
  listenToShell(command, async () => {
    console.log(command)
    try {
      await sendRequest()
      onSuccess()
    } catch (failure) {
      // The window is hidden in scheduling mode, so the user couldn't see the error message.
      void windowManager.showWindow()
      ignoreReportedFailure(failure)
    }
  })
}

/**
 * Executes the commands of the tray menu that stop a task or end scheduling mode. Every page that the main
 * window can display needs this, because the user can only use the tray while the window is hidden.
 */
export function handleTrayCommands(): void {
  handleTrayCommand('stop_task', stopSchedulingTask, () => showTaskStatusInTray('idle'))
  handleTrayCommand('exit_scheduling_mode', endSchedulingMode, returnToNormalMode)
}
