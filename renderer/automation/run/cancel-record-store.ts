import { getRobotRecordList } from '@/api/console/records'
import { t } from '@/foundation/i18n/i18n'
import { ignoreTold } from '@/foundation/page/failures'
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

/** It has ended meanwhile, or goes on elsewhere: the engine knows only its own runs. */
async function tellWhyNot(robotId: string, executeId: string): Promise<void> {
  const filter = { robotName: '', robotId, result: 'robotExecute', startTime: '', endTime: '' } as const
  const { records } = await getRobotRecordList({ ...filter, pageNo: 1, pageSize: 100 })
  const goesOn = records.some((record) => String(record.executeId) === executeId)
  void message.warning(t(goesOn ? 'record.notRunningHere' : 'record.taskAlreadyEnded'))
}

/** Cancels the runs that the record tables show. */
export const useCancelRecordStore = defineStore('cancelRecord', () => {
  const cancelling = reactive(new Set<string>())

  const isCancelling = (executeId: string | number) => cancelling.has(String(executeId))
  /** For the table that sees the record with another result. */
  const clearCancelling = (executeId: string | number) => void cancelling.delete(String(executeId))

  async function cancelRecord({ result, executeId, robotId }: CancelledRecord, refresh?: () => void) {
    if (result !== 'robotExecute' || isCancelling(executeId)) return
    cancelling.add(String(executeId))
    const tellWhy = () => tellWhyNot(robotId, String(executeId)).catch(ignoreTold)
    if (await useRunningStore().stop(robotId, tellWhy)) {
      setTimeout(() => refresh?.(), SECOND_REFRESH_AFTER)
    } else {
      clearCancelling(executeId)
    }
    refresh?.()
  }

  return { cancelRecord, isCancelling, clearCancelling }
})
