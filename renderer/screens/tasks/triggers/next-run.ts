import dayjs, { type Dayjs } from 'dayjs'
import { range } from 'es-toolkit'
import { TIME_FORMAT, type ScheduleForm } from './schedule'

/** The days from this one on that are among the weekdays, which count from 0 for Monday. */
const chosenDays = (first: Dayjs, weekdays: number[]) =>
  range(8)
    .map((days) => first.add(days, 'day'))
    .filter((day) => weekdays.includes((day.day() + 6) % 7))

function nextRun(form: ScheduleForm, now: Dayjs): Dayjs | undefined {
  const { time_expression, weeks, months } = form
  const hours = form.hours ?? 0
  const minutes = form.minutes ?? 0
  const today = now.hour(hours).minute(minutes).second(0)
  const weekly = chosenDays(today, weeks).find((time) => time.isAfter(now))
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
      return chosenDays(firstDay.isBefore(now) ? firstDay.add(1, 'year') : firstDay, weeks)[0]
    }
    case 'advance':
      return undefined
  }
}

/** A guess that needs no engine, whose list replaces it; empty where there is none. */
export const estimateNextRun = (form: ScheduleForm, now = dayjs()) =>
  nextRun(form, now)?.format(TIME_FORMAT) ?? ''
