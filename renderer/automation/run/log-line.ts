import type { LogLevel, RunEventData } from '@common/run-protocol'

/** An event of a run with its time, in seconds. */
export type LogEntry = RunEventData & { event_time?: number }

export interface RunLogLine {
  /** The atom's id, which all its lines share. */
  id: string
  /** Counts the lines of a log; no two have the same. */
  position: number
  logLevel?: LogLevel
  logType?: string
  /** In seconds; only the lines in view are turned into a date. */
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
