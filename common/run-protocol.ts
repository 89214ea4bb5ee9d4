export type LogLevel = 'error' | 'info' | 'warning' | 'debug'

export type DebugVariables = Record<string, { value: unknown; types: string }>

/** An event of a run. The engine sends it on the run socket, and also writes it to the log file. */
export interface RunEventData {
  /**
   * What has happened: `task_start`, `init`, `start`, `res`, `error`, `skip`, `task_end`,
   * `task_error`, `debug_start`, `end`, …
   */
  status?: string
  /** `flow` for an event of the whole run, `code` for an event of a single node. */
  log_type?: string
  log_level?: LogLevel
  msg_str?: string
  /** Number of the node's row in its process, starting with 1. `line_id` is the id of the node. */
  line?: number
  line_id?: string
  event_id?: string
  process?: string
  process_id?: string
  /** Display name of the atom. */
  atomic?: string
  error_traceback?: string
  debug_data?: { data?: DebugVariables; is_break?: boolean }
  /** Total number of rows in the run. Only sent with the status `init`. */
  max_line?: number
  /**
   * The next three fields describe a window to open. They are only sent with the key `sub_window`. A form is
   * in `option`, the query parameters of other windows are in `params`.
   */
  name?: string
  option?: unknown
  params?: Record<string, string>
}

/** A message that the engine sends on a run socket. */
export interface RunEvent {
  key?: string
  channel?: string
  event_id?: string
  /** Time of the event in seconds. In messages of the client, this is in milliseconds. */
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

/**
 * Tells the engine which node has asked the user something. A form or chat window sends these
 * fields back with the user's answer.
 */
export interface SubWindowReply {
  key?: string
  channel?: string
  reply_event_id?: string
  uuid?: string
  send_uuid?: string
}

export type SubWindowAnswer = SubWindowReply & { data: unknown }
