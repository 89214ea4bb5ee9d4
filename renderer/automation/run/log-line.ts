import type { LogLevel, RunEventData } from '@common/run-protocol'

/**
 * A message of a running robot for the log. `event_time` is the time of the message in seconds since 1970.
 */
export type LogEntry = RunEventData & { event_time?: number }

export interface RunLogLine {
  /** The id of the action that has written this line of the log. Several lines can have the same id. */
  id: string
  /** The index of the line in the log. Unlike `id`, it is unique. */
  position: number
  logLevel?: LogLevel
  logType?: string
  /**
   * The time in seconds since 1970. It is converted to text only when the line is displayed, because a log
   * can have thousands of lines.
   */
  time?: number
  content: string
  lineNum?: number
  processName?: string
  processId?: string
  error_traceback?: string
}

export const toLogLine = (entry: LogEntry, position: number): RunLogLine => ({
  id: entry.line_id || entry.event_id || `row_${position}`,
  position,
  logLevel: entry.log_level,
  logType: entry.log_type,
  time: entry.event_time,
  content: String(entry.msg_str ?? ''),
  lineNum: entry.line,
  processName: entry.process,
  processId: entry.process_id,
  error_traceback: entry.error_traceback,
})
