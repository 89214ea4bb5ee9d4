import { t } from '@/foundation/i18n/i18n'
import { message } from '@/ui'
import { defineStore } from 'pinia'
import { reactive } from 'vue'
import { useRunningStore } from './running-store'

interface CancelledRecord {
  result: string
  executeId: string | number
  robotId: string
}

/** The console learns of a stop later than the engine. */
const SECOND_REFRESH_AFTER = 5000

/** Cancels the runs that the record tables show. */
export const useCancelRecordStore = defineStore('cancelRecord', () => {
  const cancelling = reactive(new Set<string>())

  const isCancelling = (executeId: string | number) => cancelling.has(String(executeId))
  /** For the table that sees the record with another result. */
  const clearCancelling = (executeId: string | number) => void cancelling.delete(String(executeId))

  async function cancelRecord({ result, executeId, robotId }: CancelledRecord, refresh?: () => void) {
    if (result !== 'robotExecute' || isCancelling(executeId)) return
    cancelling.add(String(executeId))
    const running = useRunningStore()
    if (await running.stop(robotId)) {
      setTimeout(() => refresh?.(), SECOND_REFRESH_AFTER)
    } else {
      clearCancelling(executeId)
      const isStillFollowed = running.running !== 'free' && running.getRunProjectId() === robotId
      if (!isStillFollowed) void message.warning(t('record.taskAlreadyEnded'))
    }
    refresh?.()
  }

  return { cancelRecord, isCancelling, clearCancelling }
})
