import { useAppConfigStore } from '@/app/app-config'
import { emitPageEvent } from '@/automation/project/document/document-events'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { useRunningStore } from '@/automation/run/running-store'
import { t } from '@/foundation/i18n/i18n'
import { componentPublishDrawer } from '@/screens/components/component-drawers'
import { publishRobot } from '@/screens/robots/publish/publish-robot'
import { message } from '@/ui'
import { hasSucceeded, saveRobot, saveRobotBeforeRun } from '../save-robot'

/**
 * Whether the open robot has no unsaved changes. Text that the user is still typing into a field counts as an
 * unsaved change.
 */
export function isEverythingSaved(): boolean {
  emitPageEvent('store-typed-text')
  return !useSavingStore().hasUnsaved
}

export async function save(): Promise<void> {
  const process = useProcessStore()
  if (!(await saveRobot())) return void message.error(t('common.saveFailed'))
  const { isDeletedElsewhere, name } = process.activeProcess ?? {}
  if (isDeletedElsewhere) void message.warning(t('flowModel.deletedElsewhere', { name }))
  else void message.success(t('common.saveSuccess'))
}

export async function saveAndStartRun(start: () => unknown): Promise<void> {
  const process = useProcessStore()
  const { activeProcessId } = process
  const isStillOpen = process.createOpenCheck()
  // Saving takes time. Meanwhile, the user may have closed the robot, or clicked the other start button (Run
  // or Debug). Don't start this run in these cases.
  if (!(await saveRobotBeforeRun()) || !isStillOpen() || useRunningStore().running !== 'free') return
  // Return to the flow that was open when the user clicked Run or Debug. During the save, the user may have
  // opened another flow, for example by a click on a search result.
  if (process.activeProcessId !== activeProcessId) process.openProcess(activeProcessId)
  await start()
}

/**
 * Continues a debug run that has stopped at a breakpoint. First waits until all edits of the user are stored,
 * such as changed cells of the data table, because the robot may read them next.
 */
export async function storeEditsAndContinueRun(continueRun: () => void): Promise<void> {
  const running = useRunningStore()
  const breakpoint = running.debugData
  // While the edits were being stored, this run may have ended, and another run may have stopped at a
  // breakpoint. Don't continue that other run.
  if ((await hasSucceeded(useSavingStore().finishPendingChanges())) && running.debugData === breakpoint) {
    continueRun()
  }
}

export async function saveAndPublishRobot(): Promise<void> {
  const process = useProcessStore()
  const isStillOpen = process.createOpenCheck()
  if (!(await saveRobotBeforeRun()) || !isStillOpen()) return
  const { id } = process.project
  function showNewName(name?: string): void {
    if (name && isStillOpen()) process.setProject({ ...process.project, name })
  }
  // In offline mode, publishing creates a file. `publishRobot` does this for robots and for reusable
  // components.
  if (!process.isComponent || useAppConfigStore().appInfo.offline) await publishRobot(id, showNewName)
  else await componentPublishDrawer.open({ componentId: id, onRefresh: showNewName })
}
