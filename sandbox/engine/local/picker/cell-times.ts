const DAY_MS = 86_400_000
const DATE = /(\d{4})\s*[-/.年]\s*(\d{1,2})(?:\s*[-/.月]\s*(\d{1,2}))?日?/
const CLOCK = /(\d{1,2})[:时](\d{1,2})(?:[:分](\d{1,2}))?/

/**
 * Finds a date in the text of a cell, and the time of day if there is one. The year must come first. The text
 * contains no time zone, so the result is treated as UTC.
 */
export function parseTime(text: string): Date | undefined {
  const date = DATE.exec(text)
  if (!date) return undefined
  const [year, month, day] = [Number(date[1]), Number(date[2]) - 1, Number(date[3] ?? 1)]
  const clock = CLOCK.exec(text.slice(date.index + date[0].length))?.slice(1) ?? []
  const time = new Date(Date.UTC(year, month, day, ...clock.map((part) => Number(part ?? 0))))
  return time.getUTCMonth() === month && time.getUTCDate() === day ? time : undefined
}

/**
 * Formats a time by a pattern such as `%Y-%m-%d`, with the letters of the function `strftime`. With `#`, as
 * in `%#m`, leading zeros are left out.
 */
export function formatTime(time: Date, pattern: string): string {
  const daysBefore = Math.floor((time.getTime() - Date.UTC(time.getUTCFullYear(), 0)) / DAY_MS)
  const fields: Record<string, [value: number, digits: number]> = {
    Y: [time.getUTCFullYear(), 4],
    m: [time.getUTCMonth() + 1, 2],
    d: [time.getUTCDate(), 2],
    H: [time.getUTCHours(), 2],
    M: [time.getUTCMinutes(), 2],
    S: [time.getUTCSeconds(), 2],
    w: [time.getUTCDay(), 1],
    j: [daysBefore + 1, 3],
    // Number of the week. Week 1 begins on the first Monday of the year.
    W: [Math.floor((daysBefore + 7 - ((time.getUTCDay() + 6) % 7)) / 7), 2],
  }
  return pattern.replace(/%(#?)(\w)/g, (whole, isBare: string, letter: string) => {
    const field = fields[letter]
    return field ? String(field[0]).padStart(isBare ? 0 : field[1], '0') : whole
  })
}
