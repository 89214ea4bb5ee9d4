/*
 * Ties the state of a run to the open editor. Watchers turn phase changes into a loading overlay
 * and toasts, open the flow and show the action being debugged, and switch the data table's
 * following on and off. They belong to the calling scope, so what they leave open is cleared up
 * when that scope is disposed.
 */
import { useRunlogStore } from '@/automation/run/runlog-store'
import { useRunningStore, type RunPhase } from '@/automation/run/running-store'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { globalLoading, message } from '@/ui'
import { onScopeDispose, watch } from 'vue'
import { useProcessStore } from '../document/process-store'
import { useDataTableStore } from './data-table-store'
import { useEditorRunStore } from './editor-run-store'
import { showAtom } from './show-atom'

/**
 * A phase without an entry here shows no toast.
 */
const toasts: Partial<Record<RunPhase, () => unknown>> = {
  startSuccess: () => message.success(t('arrange.executionStartSuccess')),
  startFailed: () => message.error(t('arrange.executionStartFailedRetry')),
  runSuccess: () => message.success(t('arrange.executionFinished')),
  runFailed: () => message.error(t('arrange.executionFailedRetry')),
  stopSuccess: () => message.success(t('arrange.executionStopped')),
}

function tellStatus(status: RunPhase, before: RunPhase): void {
  if (status === 'starting') return globalLoading.open({ msg: t('arrange.startingExecution') })
  // Whichever phase follows 'starting', a failure included, closes the overlay before its toast
  // appears.
  if (before === 'starting') globalLoading.close()
  // After a stop that failed, the run merely goes on.
  if (status !== 'startSuccess' || before === 'starting') toasts[status]?.()
}

/** Lets the editor follow its runs, for as long as the calling scope lasts. */
export function watchRun(): void {
  const running = useRunningStore()
  const process = useProcessStore()
  const dataTable = useDataTableStore()
  const { dismissPrecheck, changeBreakpoints } = useEditorRunStore()

  watch(() => running.status, tellStatus)
  watch(
    () => running.debugProcessId,
    (id) => id && process.openProcess(id),
  )
  watch(() => running.debugData, showAtom)
  onPageEvent('breakpoints-changed', changeBreakpoints)

  onPageEvent('hand-over-typing', dataTable.restore)
  const isWriting = () => running.isEditorRun && running.status !== 'starting'
  watch(
    () => process.project.id,
    (id) => {
      if (!id) return dataTable.close()
      dataTable.open(id)
      // The run may have begun before the user left the robot and came back.
      if (isWriting()) dataTable.follow()
    },
    { immediate: true },
  )
  // Not immediate: a run that is already past 'starting' at setup is handled by the watcher above,
  // once the table has been opened.
  watch(isWriting, (isOn) => (isOn ? dataTable.follow() : dataTable.stopFollowing()))

  // The status watcher ends with the scope, so it could no longer close the overlay of a run that
  // is still starting.
  onScopeDispose(() => {
    if (running.status === 'starting') globalLoading.close()
    running.failedAt = undefined
    useRunlogStore().clearLogsOf(process.project.id)
    dismissPrecheck()
    dataTable.close()
  })
}
