import { unasked } from '@/foundation/page/unasked'
import { defineModal } from '@/ui'

export interface LogSource {
  /** A stored record; beside a `logPath` it gives only the title. */
  record?: { executeId: string; robotName?: string }
  /** The files of a run that has just ended on this machine. */
  logPath?: string
  dataTablePath?: string
  type?: 'modal' | 'drawer'
}

export interface DataTableSource {
  record: { robotName?: string; dataTablePath: string }
}

const loadLogModal = () => import('./LogModal.vue')

export const logModal = defineModal<LogSource>(loadLogModal)
export const dataTableModal = defineModal<DataTableSource>(() => import('./DataTableModal.vue'))

const finishedRunModal = defineModal<LogSource>(loadLogModal)

/** Takes the place of the run before: logs of runs that nobody watches would pile up. */
export function showFinishedRun(logPath: string, dataTablePath?: string): void {
  finishedRunModal.close()
  void finishedRunModal.open({ ...unasked, logPath, dataTablePath })
}
