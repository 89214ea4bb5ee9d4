import dayjs, { type Dayjs } from 'dayjs'
import customParseFormat from 'dayjs/plugin/customParseFormat'

dayjs.extend(customParseFormat)

/** Days as people write them: 2024-6-7, 2024年6月7日, 20240607, 6/7/2024. */
const dayForms = [
  /^(?<year>\d{4})[-/.年](?<month>\d{1,2})[-/.月](?<day>\d{1,2})日?$/,
  /^(?<year>\d{4})(?<month>\d\d)(?<day>\d\d)$/,
  /^(?<month>\d{1,2})\/(?<day>\d{1,2})\/(?<year>\d{4})$/,
]
const timeForm = /^(?<hour>\d{1,2})[:：](?<minute>\d\d)(?:[:：](?<second>\d\d))?$/

/** What was typed into a field for dates; none for half a date, or for a day that doesn't exist. */
export function typedMoment(text: string, format: string): Dayjs | undefined {
  const exact = dayjs(text, format, true)
  if (exact.isValid()) return exact
  const [dayText = '', timeText = '0:00'] = text.trim().split(/\s+/)
  const day = dayForms.map((form) => form.exec(dayText)?.groups).find(Boolean)
  const time = timeForm.exec(timeText)?.groups
  if (!day || !time) return undefined
  const parts = [day.year, day.month, day.day, time.hour, time.minute, time.second]
  const moment = dayjs(parts.map((part = '') => part.padStart(2, '0')).join(' '), 'YYYY MM DD HH mm ss', true)
  return moment.isValid() ? moment : undefined
}
