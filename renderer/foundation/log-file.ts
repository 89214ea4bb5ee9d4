/** The records of a run's log file: all of them, or none when a line is damaged. */
export function text2LogArray<Entry extends object>(text: string): (Entry & { event_time: number })[] {
  try {
    return text
      .split('\n')
      .map((line) => line.trimEnd())
      .filter(Boolean)
      .map((line) => {
        const { event_time, data } = JSON.parse(line)
        return { event_time, ...data }
      })
  } catch (error) {
    console.error('Error text2LogArray:', error)
    return []
  }
}
