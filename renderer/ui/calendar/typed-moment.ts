import dayjs, { type Dayjs } from 'dayjs'
import customParseFormat from 'dayjs/plugin/customParseFormat'

dayjs.extend(customParseFormat)

/** Days as people write them: 2024-6-7, 2024年6月7日, 20240607, 6/7/2024. */
const dayForms = [
  /^(?<year>\d{4})[-/.年](?<month>\d{1,2})[-/.月](?<day>\d{1,2})(?:日|\s|$)/,
  /^(?<year>\d{4})(?<month>\d\d)(?<day>\d\d)(?:\s|$)/,
  /^(?<month>\d{1,2})\/(?<day>\d{1,2})\/(?<year>\d{4})(?:\s|$)/,
]
/** 15:30, 3:30 PM, 下午3:30. */
const timeForm =
  /^(?<before>[上下]午)?\s*(?<hour>\d{1,2}):(?<minute>\d\d)(?::(?<second>\d\d))?\s*(?<after>[ap]m)?$/i

/** Nothing where the half of the day contradicts the hour. */
function hourOfDay(hour: number, half?: string): number | undefined {
  if (!half) return hour
  const isMorning = half === '上午' || /^a/i.test(half)
  if (isMorning) return hour > 12 ? undefined : hour % 12
  return hour < 12 ? hour + 12 : hour
}

/** What was typed into a field for dates; none for half a date, or for a day that doesn't exist. */
export function typedMoment(typed: string, format: string): Dayjs | undefined {
  const exact = dayjs(typed, format, true)
  if (exact.isValid()) return exact
  // An input method may write all of it in full width.
  const text = typed.normalize('NFKC').trim()
  const day = dayForms.map((form) => form.exec(text)).find(Boolean)
  const time = timeForm.exec(text.slice(day?.[0].length).trim() || '0:00')?.groups
  const hour = time && hourOfDay(Number(time.hour), time.before ?? time.after)
  if (!day?.groups || !time || hour === undefined) return undefined
  const parts = [day.groups.year, day.groups.month, day.groups.day, String(hour), time.minute, time.second]
  const moment = dayjs(parts.map((part = '') => part.padStart(2, '0')).join(' '), 'YYYY MM DD HH mm ss', true)
  return moment.isValid() ? moment : undefined
}
