import { useAppConfigStore } from '@/app/app-config'
import { announce } from '@/automation/project/document/document-events'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { useRunningStore } from '@/automation/run/running-store'
import { t } from '@/foundation/i18n/i18n'
import { componentPublishModal } from '@/screens/components/component-drawers'
import { publishRobot } from '@/screens/robots/publish/publish-robot'
import { message } from '@/ui'
import { hasWorked, saveRobot, saveShownRobot } from '../save-robot'

/** What was typed since the last press is still to be saved; a save under way takes it along. */
export function hasNothingNew(): boolean {
  announce('hand-over-typing')
  return !useSavingStore().hasUnsaved
}

export async function save(): Promise<void> {
  const process = useProcessStore()
  if (!(await saveRobot())) return void message.error(t('common.saveFailed'))
  const { isGone, name } = process.activeProcess ?? {}
  if (isGone) void message.warning(t('flowModel.deletedElsewhere', { name }))
  else void message.success(t('common.saveSuccess'))
}

export async function saveAndStart(start: () => unknown): Promise<void> {
  const process = useProcessStore()
  const { activeProcessId } = process
  const isStillOpen = process.stillOpen()
  // The other of the two start buttons may have been pressed during the save.
  if (!(await saveShownRobot()) || !isStillOpen() || useRunningStore().running !== 'free') return
  // A log line or a search hit may have led to another process meanwhile.
  if (process.activeProcessId !== activeProcessId) process.openProcess(activeProcessId)
  await start()
}

/** A robot that stands at a breakpoint reads the data table as it is by then. */
export async function handOverAndGoOn(goOn: () => void): Promise<void> {
  const running = useRunningStore()
  const place = running.debugData
  // By then another run may stand at a breakpoint.
  if ((await hasWorked(useSavingStore().handOver())) && running.debugData === place) goOn()
}

export async function saveAndPublish(): Promise<void> {
  const process = useProcessStore()
  const isStillOpen = process.stillOpen()
  if (!(await saveShownRobot()) || !isStillOpen()) return
  const { id } = process.project
  function takeName(name?: string): void {
    if (name && isStillOpen()) process.setProject({ ...process.project, name })
  }
  // Offline, a component goes into a file as a robot does.
  if (!process.isComponent || useAppConfigStore().appInfo.offline) await publishRobot(id, takeName)
  else await componentPublishModal.open({ componentId: id, onRefresh: takeName })
}
