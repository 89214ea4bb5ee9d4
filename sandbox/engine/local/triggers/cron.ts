import type { Dayjs } from 'dayjs'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'

const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec']
const WEEKDAYS = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun']
const SEVEN_AS_VALUE = /(?<![\d/])0*7(?!\d)/g

/**
 * Number of years in which to search for a day that matches the schedule. 40 years are enough, because in
 * this time, even 29 February falls on every weekday.
 */
const FARTHEST_YEARS = 40

function invalid(text: string): Failure {
  return new Failure(t(`无法识别的 Cron 表达式：“${text}”`, `This is no cron expression: "${text}"`))
}

/**
 * Returns all numbers that match one field of a cron expression, in ascending order. For example, `0-30/10`
 * matches 0, 10, 20 and 30.
 */
function valuesOf(field: string, min: number, max: number, names: string[] = []): number[] {
  const numberOf = (value: string) => {
    const index = names.indexOf(value.toLowerCase())
    return index < 0 ? Number(value) : min + index
  }
  const values = field.split(',').flatMap((item) => {
    const [, from = '', to, step] = /^(\*|\w+)(?:-(\w+))?(?:\/(\d*))?$/.exec(item) ?? []
    const isAll = from === '*'
    const start = isAll ? min : numberOf(from)
    const end = to ? numberOf(to) : isAll || step ? max : start
    if (!from || !(min <= start && start <= end && end <= max) || step === '0') throw invalid(item)
    const span = Array.from({ length: end - start + 1 }, (_, index) => start + index)
    return span.filter((value) => (value - start) % Number(step || 1) === 0)
  })
  return [...new Set(values)].sort((one, other) => one - other)
}

/** Returns all days of the given months, beginning with today. */
function* daysOf(months: number[], now: Dayjs): Generator<Dayjs> {
  const end = now.add(FARTHEST_YEARS, 'year')
  let day = now.startOf('day')
  while (day.isBefore(end)) {
    if (months.includes(day.month() + 1)) {
      yield day
      day = day.add(1, 'day')
    } else {
      day = day.add(1, 'month').startOf('month')
    }
  }
}

/**
 * Returns the times after `now` that match a cron expression. Unlike in most cron programs, the weekdays are
 * numbered from 0 for Monday to 6 for Sunday. 7 also means Sunday.
 */
export function* findCronTimes(expression: string, now: Dayjs): Generator<Dayjs> {
  const [minute = '', hour = '', date = '', month = '', weekday = '', ...rest] = expression
    .trim()
    .split(/\s+/)
  if (rest.length) throw invalid(expression)
  const minutes = valuesOf(minute, 0, 59)
  const hours = valuesOf(hour, 0, 23)
  const dates = valuesOf(date, 1, 31)
  const months = valuesOf(month, 1, 12, MONTHS)
  const weekdays = valuesOf(weekday.replace(SEVEN_AS_VALUE, '6'), 0, 6, WEEKDAYS).map(
    (value) => (value + 1) % 7,
  )

  for (const day of daysOf(months, now)) {
    if (!dates.includes(day.date()) || !weekdays.includes(day.day())) continue
    for (const hour of hours) {
      for (const minute of minutes) {
        const time = day.hour(hour).minute(minute)
        if (time.isAfter(now)) yield time
      }
    }
  }
}
