import dayjs, { type Dayjs } from 'dayjs'
import { range } from 'es-toolkit'
import { TIME_FORMAT, type ScheduleForm } from './schedule'

/**
 * Returns the days that fall on one of the given weekdays, from `first` up to a week later. Weekdays are
 * numbers from 0 for Monday to 6 for Sunday.
 */
const findDaysOnWeekdays = (first: Dayjs, weekdays: number[]) =>
  range(8)
    .map((days) => first.add(days, 'day'))
    .filter((day) => weekdays.includes((day.day() + 6) % 7))

function findNextRun(form: ScheduleForm, now: Dayjs): Dayjs | undefined {
  const { time_expression, weeks, months } = form
  const hours = form.hours ?? 0
  const minutes = form.minutes ?? 0
  const today = now.hour(hours).minute(minutes).second(0)
  const weekly = findDaysOnWeekdays(today, weeks).find((time) => time.isAfter(now))
  switch (form.frequency_flag) {
    case 'regular':
      return time_expression && !now.isAfter(time_expression) ? dayjs(time_expression) : undefined
    case 'minutes':
      return now.add(minutes, 'minute')
    case 'hours':
      return now.add(hours, 'hour').add(minutes, 'minute')
    case 'days':
      return today.isBefore(now) ? today.add(1, 'day') : today
    case 'weeks':
      return weekly
    case 'months': {
      if (!months) return undefined
      if (weekly?.month() === months - 1) return weekly
      const firstDay = today.date(1).month(months - 1)
      return findDaysOnWeekdays(firstDay.isBefore(now) ? firstDay.add(1, 'year') : firstDay, weeks)[0]
    }
    case 'advance':
      return undefined
  }
}

/**
 * Estimates when a task will run next. The form displays this time until the engine has returned the exact
 * run times. Returns an empty string if no time can be estimated.
 */
export const estimateNextRun = (form: ScheduleForm, now = dayjs()) =>
  findNextRun(form, now)?.format(TIME_FORMAT) ?? ''
