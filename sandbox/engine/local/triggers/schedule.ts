/*
 * Turns the settings of a scheduled task into start times. `timesOf` picks a source of times by
 * the frequency, and `calculateNextStarts` reads from it until it has enough times or passes the
 * end of the schedule. Sources may be endless, so they must be read lazily and never be spread
 * into an array.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { TIME_FORMAT } from '../../base/time'
import { Arguments } from '../../http/arguments'
import type { Task } from '../../state/rows/task'
import type { State } from '../../state/state'
import { findCronTimes } from './cron'

function* repeatEvery(hours: number, minutes: number, now: Dayjs): Generator<Dayjs> {
  const interval = hours * 60 + minutes
  // An interval of 0 or NaN yields nothing instead of looping forever. With 9 hours and 30
  // minutes, 09:30:20 is followed by 19:00:20 and 04:30:20.
  for (let time = now.add(interval, 'minute'); interval > 0; time = time.add(interval, 'minute')) yield time
}

function timesOf(schedule: Arguments, now: Dayjs): Iterable<Dayjs> {
  const hours = schedule.optionalText('hours')
  const minutes = schedule.optionalText('minutes')
  switch (schedule.optionalText('frequency_flag')) {
    case 'regular':
      // A single start that has already passed leaves an empty list.
      return [dayjs(schedule.text('time_expression'))].filter((time) => time.isAfter(now))
    case 'minutes':
      return repeatEvery(0, Number(minutes), now)
    case 'hours':
      return repeatEvery(Number(hours), Number(minutes), now)
    case 'days':
      return findCronTimes(`${minutes} ${hours} * * *`, now)
    case 'weeks':
      return findCronTimes(`${minutes} ${hours} * * ${schedule.textList('weeks')}`, now)
    case 'months':
      return findCronTimes(
        `${minutes} ${hours} * ${schedule.textList('months')} ${schedule.textList('weeks')}`,
        now,
      )
    case 'advance':
      return findCronTimes(schedule.text('cron_expression'), now)
    default:
      return []
  }
}

export function readTaskSettings({ vault }: State, { sealedJson }: Task): Arguments {
  return new Arguments(JSON.parse(vault.decrypt(sealedJson)))
}

/**
 * Returns the next times at which a schedule starts its task. The result contains at most `maxCount` times.
 */
export function calculateNextStarts(schedule: Arguments, maxCount: number, after = dayjs()): string[] {
  const end = schedule.optionalText('end_time')
  const runs: string[] = []
  for (const time of timesOf(schedule, after)) {
    // A start exactly at the end time still counts.
    if (end && time.isAfter(end)) break
    runs.push(time.format(TIME_FORMAT))
    if (runs.length >= maxCount) break
  }
  return runs
}
