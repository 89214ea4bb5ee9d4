interface EngineEvents {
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
    params?: Record<string, string>
    top?: boolean
    pos?: string
    width?: number
    height?: number
  }
}

export type EngineEventType = keyof EngineEvents

/** What the engine, and the shell on its behalf, tell the main window on the channel `scheduler-event`. */
export type EngineEvent = {
  [T in EngineEventType]: { type: T; msg: EngineEvents[T] }
}[EngineEventType]

/** Marks a line of the engine's standard output as a message; the rest of the line is its payload. */
export const EMIT_MARKER = '||emit||'

export const ENGINE_MODULE = 'rozovovidor.scheduler'

export const DEFAULT_ROUTE_PORT = 13159
