import type { WindowPosition } from './windows'

export interface SchedulerEvents {
  /** Progress of the engine's start: a text, and the percentage as `step`. */
  sync: { msg: string; step: number }
  /** The engine is ready. Its local service uses this port. */
  sync_cancel: { route_port: number }
  tip: string | { msg: string; type: string }
  /** A scheduled task will start in `count_down` seconds. */
  crontab: { task_name: string; task_id: string; count_down: number | string }
  executor_end: unknown
  log_report: { log_path: string; data_table_path: string }
  edit_show_hide: { type: string }
  alert: { type: string; msg: string }
  terminal_status: { type: 'busy' | 'idle' }
  sub_window: {
    action: 'open' | 'close'
    name?: string
    /**
     * Query parameters of the window's address. With `run_socket`, the main window doesn't open the window
     * yet, but connects to this socket, on which a scheduled run then requests the window.
     */
    params?: Record<string, string>
    /** The window stays on top only if this is the string "true". */
    top?: string
    pos?: WindowPosition
    width?: number | string
    height?: number | string
  }
}

export type SchedulerEventType = keyof SchedulerEvents

/**
 * A message to the main window on the channel `scheduler-event`. Most messages come from
 * the engine, some from the shell.
 */
export type SchedulerEvent = {
  [T in SchedulerEventType]: { type: T; msg: SchedulerEvents[T] }
}[SchedulerEventType]

/**
 * Marks a line of the engine's standard output as a message. The text after the
 * marker is the message's content.
 */
export const EMIT_MARKER = '||emit||'

export const ENGINE_MODULE = 'rozovovidor.scheduler'

/**
 * Environment variable that contains the engine's command as a JSON array. `npm start` sets this
 * variable for a client in development.
 */
export const ENGINE_COMMAND_VARIABLE = 'QUORVIX_ENGINE_COMMAND'

export const DEFAULT_ROUTE_PORT = 13159
