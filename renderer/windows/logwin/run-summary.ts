import type { RunEventData } from '@common/run-protocol'

/** What the log window displays about a run: the last messages, the progress and the duration. */
interface RunSummary {
  /** The last two messages of the log, in the order in which they were received. */
  lines: RunEventData[]
  maxLine: number
  /**
   * The highest line number that the run has reached. It never decreases, so that the progress bar doesn't
   * move back when the robot repeats a loop.
   */
  currentLine: number
  startedAt: number
}

export const createEmptyRunSummary = (now: number): RunSummary => ({
  lines: [],
  maxLine: 1,
  currentLine: 0,
  startedAt: now,
})

export function addEventToSummary(summary: RunSummary, event: RunEventData, now: number): RunSummary {
  const next = { ...summary }
  if (event.msg_str) next.lines = [...summary.lines.slice(-1), event]
  if (event.log_type !== 'flow') return next
  if (event.status === 'init') Object.assign(next, { maxLine: event.max_line ?? 0, startedAt: now })
  next.currentLine = Math.max(summary.currentLine, event.line ?? 0)
  return next
}

export const calculateRunProgress = ({ currentLine, maxLine }: RunSummary) =>
  maxLine > 0 ? Math.min(100, Math.trunc((currentLine * 100) / maxLine)) : 0

export function formatElapsedTime(milliseconds: number): string {
  const seconds = Math.max(0, Math.floor(milliseconds / 1000))
  return [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60]
    .map((part) => String(part).padStart(2, '0'))
    .join(':')
}
