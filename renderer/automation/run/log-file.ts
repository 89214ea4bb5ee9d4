import type { LogEntry } from './log-line'

/** The entries of a run's log file. A run that broke off leaves a half-written line, which is skipped. */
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

/** The entries of a record's log as the console keeps it; throws where that is no list. */
export function storedLogEntries(text: string): LogEntry[] {
  const entries: { event_time: number; data?: LogEntry }[] = JSON.parse(text)
  return entries.map(({ event_time, data }) => ({ ...data, event_time }))
}
