import dayjs, { type Dayjs } from 'dayjs'
import customParseFormat from 'dayjs/plugin/customParseFormat'

dayjs.extend(customParseFormat)

/** Matches the usual ways to write a date: 2024-6-7, 2024年6月7日, 20240607, 6/7/2024. */
const dayPatterns = [
  /^(?<year>\d{4})[-/.年](?<month>\d{1,2})[-/.月](?<day>\d{1,2})(?:日|\s|$)/,
  /^(?<year>\d{4})(?<month>\d\d)(?<day>\d\d)(?:\s|$)/,
  /^(?<month>\d{1,2})\/(?<day>\d{1,2})\/(?<year>\d{4})(?:\s|$)/,
]
/** Matches the usual ways to write a time: 15:30, 3:30 PM, 下午3:30. */
const timePattern =
  /^(?<before>[上下]午)?\s*(?<hour>\d{1,2}):(?<minute>\d\d)(?::(?<second>\d\d))?\s*(?<after>[ap]m)?$/i

/**
 * Converts an hour to the 24-hour clock. Returns undefined if AM or PM contradicts the hour, as in "15:00
 * AM".
 */
function hourOfDay(hour: number, halfOfDay?: string): number | undefined {
  if (!halfOfDay) return hour
  const isMorning = halfOfDay === '上午' || /^a/i.test(halfOfDay)
  if (isMorning) return hour > 12 ? undefined : hour % 12
  return hour < 12 ? hour + 12 : hour
}

/**
 * Parses a date that a user has typed. Returns undefined if the date is incomplete or doesn't exist, such as
 * 30 February.
 */
export function parseTypedDate(typed: string, format: string): Dayjs | undefined {
  const exact = dayjs(typed, format, true)
  if (exact.isValid()) return exact
  // Convert full-width digits and punctuation, which Chinese input methods produce, to ordinary characters.
  const text = typed.normalize('NFKC').trim()
  const day = dayPatterns.map((form) => form.exec(text)).find(Boolean)
  const time = timePattern.exec(text.slice(day?.[0].length).trim() || '0:00')?.groups
  const hour = time && hourOfDay(Number(time.hour), time.before ?? time.after)
  if (!day?.groups || !time || hour === undefined) return undefined
  const parts = [day.groups.year, day.groups.month, day.groups.day, String(hour), time.minute, time.second]
  const moment = dayjs(parts.map((part = '') => part.padStart(2, '0')).join(' '), 'YYYY MM DD HH mm ss', true)
  return moment.isValid() ? moment : undefined
}
