import type { WindowPosition } from './windows'

export interface SchedulerEvents {
  /** Progress of the engine's start: a text, and the percentage as `step`. */
  sync: { msg: string; step: number }
  /** The engine is ready. Its local HTTP server uses this port. */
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
     * Query parameters for the address of the new window. If they contain the address `run_socket`, no window
     * is opened yet. Instead, the main window connects to this WebSocket, on which a running robot can ask
     * the user questions.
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
 * A message to the main window on the channel `scheduler-event`. Most of these messages come from the engine,
 * some from Electron's main process.
 */
export type SchedulerEvent = {
  [T in SchedulerEventType]: { type: T; msg: SchedulerEvents[T] }
}[SchedulerEventType]

/**
 * The engine sends messages to the client as lines of its standard output. Each of these lines contains this
 * marker, followed by the content of the message.
 */
export const EMIT_MARKER = '||emit||'

export const ENGINE_MODULE = 'rozovovidor.scheduler'

/**
 * Name of an environment variable for development. It contains the command that starts the engine, as a JSON
 * array. `npm start` sets this variable.
 */
export const ENGINE_COMMAND_VARIABLE = 'QUORVIX_ENGINE_COMMAND'

export const DEFAULT_ROUTE_PORT = 13159
