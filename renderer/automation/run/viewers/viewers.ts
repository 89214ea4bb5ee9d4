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

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    'open-log-modal': [logPath: string, dataTablePath?: string]
  }
}

export const logModal = defineModal<LogSource>(() => import('./LogModal.vue'))
export const dataTableModal = defineModal<DataTableSource>(() => import('./DataTableModal.vue'))
