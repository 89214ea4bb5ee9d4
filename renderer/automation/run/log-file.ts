import type { LogEntry } from './log-line'

/**
 * Parses the log file of a run, which contains one JSON object per line. If the run has crashed, the last
 * line may be incomplete, so invalid lines are skipped.
 */
export function text2LogArray(text: string): LogEntry[] {
  return text.split('\n').flatMap((line) => {
    if (!line.trim()) return []
    try {
      const { event_time, data } = JSON.parse(line)
      return [{ event_time, ...data }]
    } catch {
      return []
    }
  })
}

/**
 * Parses the log of a finished run, as the remote server has stored it. Throws an error if the text isn't a
 * list in JSON.
 */
export function parseStoredLog(text: string): LogEntry[] {
  const entries: { event_time: number; data?: LogEntry }[] = JSON.parse(text)
  return entries.map(({ event_time, data }) => ({ ...data, event_time }))
}
