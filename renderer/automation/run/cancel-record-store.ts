import { getRobotRecordList } from '@/api/console/records'
import { t } from '@/foundation/i18n/i18n'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { message } from '@/ui'
import { defineStore } from 'pinia'
import { reactive } from 'vue'
import { useRunningStore } from './running-store'

interface CancelledRecord {
  result: string
  executeId: string | number
  robotId: string
}

/**
 * After a run was stopped, the remote server still lists it as running for some seconds. So the table of run
 * records is loaded again after this time.
 */
const SECOND_REFRESH_DELAY_MS = 5000

/**
 * Shows the user why a run couldn't be cancelled. Either the run has already ended, or it is in progress on
 * another computer, where this client can't stop it.
 */
async function explainFailure(robotId: string, executeId: string): Promise<void> {
  const filter = { robotName: '', robotId, result: 'robotExecute', startTime: '', endTime: '' } as const
  const { records } = await getRobotRecordList({ ...filter, pageNo: 1, pageSize: 100 })
  const isStillRunning = records.some((record) => String(record.executeId) === executeId)
  void message.warning(t(isStillRunning ? 'record.notRunningHere' : 'record.taskAlreadyEnded'))
}

/** Cancels runs in the tables of run records. */
export const useCancelRecordStore = defineStore('cancelRecord', () => {
  const cancelling = reactive(new Set<string>())

  const isCancelling = (executeId: string | number) => cancelling.has(String(executeId))
  /**
   * Called when a table of run records shows that a run has ended. The run then no longer counts as being
   * cancelled.
   */
  const clearCancelling = (executeId: string | number) => void cancelling.delete(String(executeId))

  async function cancelRecord({ result, executeId, robotId }: CancelledRecord, refresh?: () => void) {
    if (result !== 'robotExecute' || isCancelling(executeId)) return
    cancelling.add(String(executeId))
    const explain = () => explainFailure(robotId, String(executeId)).catch(rethrowUnlessReported)
    if (await useRunningStore().stop(robotId, explain)) {
      setTimeout(() => refresh?.(), SECOND_REFRESH_DELAY_MS)
    } else {
      clearCancelling(executeId)
    }
    refresh?.()
  }

  return { cancelRecord, isCancelling, clearCancelling }
})
