export type LogLevel = 'error' | 'info' | 'warning' | 'debug'

export type DebugVariables = Record<string, { value: unknown; types: string }>

/**
 * Something that has happened while a robot was running. The engine sends each of these events to the client,
 * and also writes them to the log file.
 */
export interface RunEventData {
  /**
   * The type of the event: `task_start`, `init`, `start`, `res`, `error`, `skip`, `task_end`, `task_error`,
   * `debug_start`, `end`, …
   */
  status?: string
  /** `flow` if the event concerns the whole run, `code` if it concerns a single action of the robot. */
  log_type?: string
  log_level?: LogLevel
  msg_str?: string
  /** Position of the action in its flow, starting with 1. `line_id` is the id of the action. */
  line?: number
  line_id?: string
  event_id?: string
  process?: string
  process_id?: string
  /** Display name of the action, such as "Click element". */
  atomic?: string
  error_traceback?: string
  debug_data?: { data?: DebugVariables; is_break?: boolean }
  /** Number of actions in the flow that was started. Only sent with the status `init`. */
  max_line?: number
  /**
   * If the client has to open a window, the engine sends the fields `name`, `option` and `params`. `name` is
   * the kind of the window. `option` describes the form in the window. If the window contains no form,
   * `params` contains the query parameters of its address.
   */
  name?: string
  option?: unknown
  params?: Record<string, string>
}

/** A message that the engine sends to the client while a robot is running. */
export interface RunEvent {
  key?: string
  channel?: string
  event_id?: string
  /**
   * Time of the event: in seconds if the engine has sent the message, in milliseconds if the client has sent
   * it.
   */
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
 * Identifies the question that a running robot has asked the user. The client sends these fields back with
 * the user's answer, so that the engine can assign the answer to the question.
 */
export interface SubWindowReply {
  key?: string
  channel?: string
  reply_event_id?: string
  uuid?: string
  send_uuid?: string
}

export type SubWindowAnswer = SubWindowReply & { data: unknown }
