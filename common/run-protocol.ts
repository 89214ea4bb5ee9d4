export type LogLevel = 'error' | 'info' | 'warning' | 'debug'

export type DebugVariables = Record<string, { value: unknown; types: string }>

/** What the engine tells about a run, on its socket and in its log file. */
export interface RunEventData {
  /** `task_start`, `init`, `start`, `res`, `error`, `skip`, `task_end`, `task_error`, `debug_start`, `end`, … */
  status?: string
  /** `flow` for the run as a whole, `code` for one atom. */
  log_type?: string
  log_level?: LogLevel
  msg_str?: string
  /** The atom's place in its process, counted from 1, and its id. */
  line?: number
  line_id?: string
  event_id?: string
  process?: string
  process_id?: string
  /** The atom's display name. */
  atomic?: string
  error_traceback?: string
  debug_data?: { data?: DebugVariables; is_break?: boolean }
  /** With the status `init`: the number of lines of the run. */
  max_line?: number
  /** With the key `sub_window`: the window to open, with its form or its query. */
  name?: string
  option?: unknown
  params?: Record<string, string>
}

/** A frame from the engine on a run's socket. */
export interface RunEvent {
  key?: string
  channel?: string
  event_id?: string
  /** In seconds; the client's own frames count milliseconds. */
  event_time?: number
  reply_event_id?: string
  uuid?: string
  send_uuid?: string
  data: RunEventData
}

export interface Breakpoint {
  process_id: string
  line: number
}

/** Travels through a form or chat window, so that its answer finds the atom that asked. */
export interface SubWindowReply {
  key?: string
  channel?: string
  reply_event_id?: string
  uuid?: string
  send_uuid?: string
}

export type SubWindowAnswer = SubWindowReply & { data: unknown }
