import { unpromptedDialogProps } from '@/foundation/page/unprompted-dialog'
import { defineModal } from '@/ui'

export interface LogSource {
  /**
   * The run record whose log is shown. If `logPath` is given, the log is read from that file, and the record
   * is only used for the title.
   */
  record?: { executeId: string; robotName?: string }
  /** The path of the log file. Only for a run that has just ended on this computer. */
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

/**
 * Shows the log of a run that has just ended, and closes the log of the previous run. Otherwise, many dialogs
 * would open if robots run while nobody is using the computer.
 */
export function showLogOfFinishedRun(logPath: string, dataTablePath?: string): void {
  finishedRunModal.close()
  void finishedRunModal.open({ ...unpromptedDialogProps, logPath, dataTablePath })
}
