import type { TrayStatus } from '@common/app'
import {
  endSchedulingMode,
  startSchedulingMode,
  stopSchedulingTask,
  type TerminalOptions,
} from '@/api/engine/executor'
import { patiently } from '@/api/request'
import { shared } from '@/foundation/helpers/promises'
import { ignoreTold } from '@/foundation/page/failures'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import { listenToShell } from '@/foundation/platform/shell-events'
import { storage } from '@/foundation/platform/storage'
import { RELOGIN_CODES } from '@/foundation/transport/codes'
import { RequestError } from '@/foundation/transport/request-error'
import { useAppModeStore } from './app-mode-store'

/** Present while the tray is in scheduling mode, which outlives the page. */
const MODE_KEY = 'schedulingMode'

interface SchedulingMode {
  options: TerminalOptions
  /** The account and the workspace that have entered it. For nobody else may this machine take tasks so. */
  owner: string | undefined
}

const currentMode = (): SchedulingMode | null => JSON.parse(storage.get(MODE_KEY, 'sessionStorage') ?? 'null')

export const isInSchedulingMode = () => currentMode() !== null

export function showTaskStatus(status: TrayStatus): void {
  void utilsManager.invoke('tray_change', { mode: 'scheduling', status })
}

export async function enterSchedulingMode(mode: SchedulingMode): Promise<void> {
  await startSchedulingMode(mode.options)
  storage.set(MODE_KEY, JSON.stringify(mode), 'sessionStorage')
  useAppModeStore().setAppMode('scheduling')
  void windowManager.hideWindow()
  showTaskStatus('idle')
}

/** Once the engine is out of it. */
export function leaveSchedulingMode(): void {
  storage.remove(MODE_KEY, 'sessionStorage')
  useAppModeStore().setAppMode('normal')
  void utilsManager.invoke('tray_change', { mode: 'normal' })
  void windowManager.showWindow()
}

/** Whoever comes next finds the usual mode, also where the engine doesn't answer. */
export const endSchedulingModeForGood = shared(async () => {
  if (!isInSchedulingMode()) return
  await patiently(endSchedulingMode).catch(ignoreTold)
  leaveSchedulingMode()
})

/** Ends it unless this is who has entered it. */
export async function endSchedulingModeOfOthers(owner: string): Promise<void> {
  if (currentMode()?.owner !== owner) await endSchedulingModeForGood()
}

/** What the last engine ran has ended with it. */
export function forgetLastTask(): void {
  if (isInSchedulingMode()) showTaskStatus('idle')
}

async function startAgain(owner: string): Promise<void> {
  const mode = currentMode()
  if (mode?.owner !== owner) return
  await startSchedulingMode(mode.options)
  useAppModeStore().setAppMode('scheduling')
}

/** Takes an engine that has started since, or a new session of its owner, into scheduling mode too. */
export async function resumeSchedulingMode(owner: string): Promise<void> {
  try {
    await patiently(() => startAgain(owner))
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
