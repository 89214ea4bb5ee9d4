import type { WindowPosition } from './windows'

export interface SchedulerEvents {
  /** Start-up progress in percent. */
  sync: { msg: string; step: number }
  /** The engine's service listens on this port. */
  sync_cancel: { route_port: number }
  tip: string | { msg: string; type: string }
  /** A scheduled start, so many seconds away. */
  crontab: { task_name: string; task_id: string; count_down: number | string }
  executor_end: unknown
  log_report: { log_path: string; data_table_path: string }
  edit_show_hide: { type: string }
  alert: { type: string; msg: string }
  terminal_status: { type: 'busy' | 'idle' }
  sub_window: {
    action: 'open' | 'close'
    name?: string
    /** The window's query. With `run_socket` and `project_id`, a scheduled run asks for it on that socket. */
    params?: Record<string, string>
    /** Only the text "true" keeps the window on top. */
    top?: string
    pos?: WindowPosition
    width?: number | string
    height?: number | string
  }
}

export type SchedulerEventType = keyof SchedulerEvents

/** What the engine, and the shell on its behalf, tell the main window on the channel `scheduler-event`. */
export type SchedulerEvent = {
  [T in SchedulerEventType]: { type: T; msg: SchedulerEvents[T] }
}[SchedulerEventType]

/** Marks a line of the engine's standard output as a message; the rest of the line is its payload. */
export const EMIT_MARKER = '||emit||'

export const ENGINE_MODULE = 'rozovovidor.scheduler'

/** By this variable the start script hands a development run the engine's command, as a JSON list. */
export const ENGINE_COMMAND_VARIABLE = 'QUORVIX_ENGINE_COMMAND'

export const DEFAULT_ROUTE_PORT = 13159
