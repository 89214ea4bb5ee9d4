/*
 * Checks the estimated next run for each frequency against a fixed current time, so the results
 * don't depend on the clock. An empty expected string means that no run can be estimated, for
 * example because the time has passed or no weekday is selected.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { createEmptyTaskForm } from '../form/task-form'
import { estimateNextRun } from './next-run'
import type { ScheduleForm } from './schedule'

// In the following cases, weekdays are counted from 0 for Monday. 30 March 2026 is a Monday.
test.each<[string, Partial<ScheduleForm>, string]>([
  ['03-30 10:00', { frequency_flag: 'regular', time_expression: '2026-03-30 09:59:59' }, ''],
  ['03-30 10:00', { frequency_flag: 'hours' }, '2026-03-30 19:30:00'],
  ['03-30 09:29', { frequency_flag: 'days' }, '2026-03-30 09:30:00'],
  ['03-30 09:30:20', { frequency_flag: 'days' }, '2026-03-31 09:30:00'],
  ['03-28 10:00', { frequency_flag: 'weeks', weeks: [6] }, '2026-03-29 09:30:00'],
  ['03-27 10:00', { frequency_flag: 'weeks', weeks: [4, 0] }, '2026-03-30 09:30:00'],
  ['03-30 10:00', { frequency_flag: 'weeks', weeks: [] }, ''],
  ['03-23 10:00', { frequency_flag: 'months', months: 3, weeks: [0] }, '2026-03-30 09:30:00'],
  ['03-30 10:00', { frequency_flag: 'months', months: 3, weeks: [0] }, '2027-03-01 09:30:00'],
  ['05-31 10:00', { frequency_flag: 'months', months: 2, weeks: [2] }, '2027-02-03 09:30:00'],
  ['01-31 10:00', { frequency_flag: 'months', months: 2, weeks: [6] }, '2026-02-01 09:30:00'],
  ['03-30 10:00', { frequency_flag: 'months', months: undefined, weeks: [0] }, ''],
])(
  'if the current time is %s and the schedule is %j, estimateNextRun returns "%s"',
  (now, settings, next) => {
    // Each case overrides only the settings it needs; otherwise the time is 09:30. With "hours",
    // the same numbers are an interval: 10:00 plus 9 hours and 30 minutes gives 19:30.
    const form = { ...createEmptyTaskForm().schedule, hours: 9, minutes: 30, ...settings }
    // The cases omit the year, which is 2026 for the current time. Results can fall in 2027 if the
    // month has already begun or passed.
    expect(estimateNextRun(form, dayjs(`2026-${now}`))).toBe(next)
  },
)
