import { useRunlogStore } from '@/automation/run/runlog-store'
import { useRunningStore, type LastRunStatus } from '@/automation/run/running-store'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { globalLoading, message } from '@/ui'
import { onScopeDispose, watch } from 'vue'
import { useProcessStore } from '../document/process-store'
import { useDataTableStore } from './data-table-store'
import { useEditorRunStore } from './editor-run-store'
import { showAtom } from './show-atom'

const statusMessages: Partial<Record<LastRunStatus, () => unknown>> = {
  startSuccess: () => message.success(t('arrange.executionStartSuccess')),
  startFailed: () => message.error(t('arrange.executionStartFailedRetry')),
  runSuccess: () => message.success(t('arrange.executionFinished')),
  runFailed: () => message.error(t('arrange.executionFailedRetry')),
  stopSuccess: () => message.success(t('arrange.executionStopped')),
}

function showStatus(status: LastRunStatus, before: LastRunStatus): void {
  if (status === 'starting') return globalLoading.open({ msg: t('arrange.startingExecution') })
  if (before === 'starting') globalLoading.close()
  // If the engine can't stop a run, the run continues and its status changes back to `startSuccess`. In this
  // case, don't show the message that the run has started again.
  if (status !== 'startSuccess' || before === 'starting') statusMessages[status]?.()
}

/**
 * Keeps the editor up to date during a run: shows messages about the run, the action at which the debugger is
 * paused, and changes of the data table. Ends when the calling Vue component is unmounted.
 */
export function keepEditorUpdatedDuringRuns(): void {
  const running = useRunningStore()
  const process = useProcessStore()
  const dataTable = useDataTableStore()
  const { dismissPrecheck, changeBreakpoints } = useEditorRunStore()

  watch(() => running.status, showStatus)
  watch(
    () => running.debugProcessId,
    (id) => id && process.openProcess(id),
  )
  watch(() => running.debugData, showAtom)
  onPageEvent('breakpoints-changed', changeBreakpoints)

  onPageEvent('store-typed-text', dataTable.storeMissingRows)
  const isRunInProgress = () => running.isEditorRun && running.status !== 'starting'
  watch(
    () => process.project.id,
    (id) => {
      if (!id) return dataTable.close()
      dataTable.open(id)
      // This robot may already be running, because the user can close a robot during its run and open it
      // again.
      if (isRunInProgress()) dataTable.followRun()
    },
    { immediate: true },
  )
  watch(isRunInProgress, (isOn) => (isOn ? dataTable.followRun() : dataTable.stopFollowingRun()))

  onScopeDispose(() => {
    if (running.status === 'starting') globalLoading.close()
    running.failedAt = undefined
    useRunlogStore().clearLogsOfRobot(process.project.id)
    dismissPrecheck()
    dataTable.close()
  })
}
