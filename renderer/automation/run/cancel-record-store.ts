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
    // It has ended meanwhile, or runs on another one: the engine knows only its own.
    const tellWhy = () => void message.warning(t('record.notRunningHere'))
    if (await useRunningStore().stop(robotId, tellWhy)) {
      setTimeout(() => refresh?.(), SECOND_REFRESH_AFTER)
    } else {
      clearCancelling(executeId)
    }
    refresh?.()
  }

  return { cancelRecord, isCancelling, clearCancelling }
})
