import type { TrayStatus } from '@common/app'
import {
  endSchedulingMode,
  startSchedulingMode,
  stopSchedulingTask,
  type TerminalOptions,
} from '@/api/engine/executor'
import { retryUntilAvailable } from '@/api/request'
import { shared } from '@/foundation/helpers/promises'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import { listenToShell } from '@/foundation/platform/shell-events'
import { storage } from '@/foundation/platform/storage'
import { RELOGIN_CODES } from '@/foundation/transport/codes'
import { RequestError } from '@/foundation/transport/request-error'
import { useAppModeStore } from './app-mode-store'

/**
 * Key for the session storage. The entry exists while the client is in scheduling mode, in which it only runs
 * tasks that the remote server sends.
 */
const MODE_KEY = 'schedulingMode'

interface SchedulingMode {
  options: TerminalOptions
  /**
   * Identifies the account and the workspace that have started scheduling mode. If another user signs in,
   * scheduling mode ends, because this user hasn't allowed tasks to run on this computer.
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

/**
 * Shows the main window again after scheduling mode, in which it was hidden. Call this function after the
 * engine has left scheduling mode.
 */
export function returnToNormalMode(): void {
  storage.remove(MODE_KEY, 'sessionStorage')
  useAppModeStore().setAppMode('normal')
  void utilsManager.invoke('tray_change', { mode: 'normal' })
  void windowManager.showWindow()
}

/**
 * Ends scheduling mode, for example when the user signs out. The client returns to normal mode even if the
 * engine doesn't respond.
 */
export const forceEndSchedulingMode = shared(async () => {
  if (!isInSchedulingMode()) return
  await retryUntilAvailable(endSchedulingMode).catch(rethrowUnlessReported)
  returnToNormalMode()
})

/**
 * Ends scheduling mode if it was started by another user, or in another workspace. `currentOwnerId`
 * identifies the current user and workspace.
 */
export async function endSchedulingModeOfOtherUsers(currentOwnerId: string): Promise<void> {
  if (readSchedulingMode()?.owner !== currentOwnerId) await forceEndSchedulingMode()
}

/**
 * Called when the engine was started again, for example after a crash. The running task has ended together
 * with the old engine. So the tray icon must not show a running task any more.
 */
export function clearTaskStatusInTray(): void {
  if (isInSchedulingMode()) showTaskStatusInTray('idle')
}

async function restartSchedulingMode(currentOwnerId: string): Promise<void> {
  const mode = readSchedulingMode()
  if (mode?.owner !== currentOwnerId) return
  await startSchedulingMode(mode.options)
  useAppModeStore().setAppMode('scheduling')
}

/**
 * Puts the engine into scheduling mode again after it was restarted, or after the user has signed in again.
 * Does nothing if another user or workspace has started scheduling mode.
 */
export async function resumeSchedulingMode(currentOwnerId: string): Promise<void> {
  try {
    await retryUntilAvailable(() => restartSchedulingMode(currentOwnerId))
  } catch (failure) {
    // The engine hasn't switched to scheduling mode, but may do so later. In this case, the client stays in
    // scheduling mode, because this function is called again after the next start of the engine, and after
    // the next sign-in.
    const mayWorkLater =
      failure instanceof RequestError && (failure.isTemporary || RELOGIN_CODES.includes(failure.code))
    if (mayWorkLater) return
    returnToNormalMode()
    rethrowUnlessReported(failure)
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
      // Show the window, which is hidden in scheduling mode, so that the user can see the error message.
      void windowManager.showWindow()
      rethrowUnlessReported(failure)
    }
  })
}

/**
 * Handles the two commands of the tray menu that stop a task and end scheduling mode. Each page of the main
 * window has to call this function, because in scheduling mode, the window is hidden and the user can only
 * use the tray menu.
 */
export function handleTrayCommands(): void {
  handleTrayCommand('stop_task', stopSchedulingTask, () => showTaskStatusInTray('idle'))
  handleTrayCommand('exit_scheduling_mode', endSchedulingMode, returnToNormalMode)
}
