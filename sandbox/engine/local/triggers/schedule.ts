import dayjs, { type Dayjs } from 'dayjs'
import { TIME_FORMAT } from '../../base/time'
import { Arguments } from '../../http/arguments'
import type { Task } from '../../state/rows/task'
import type { State } from '../../state/state'
import { cronTimes } from './cron'

function* repeatEvery(hours: number, minutes: number, now: Dayjs): Generator<Dayjs> {
  const interval = hours * 60 + minutes
  for (let time = now.add(interval, 'minute'); interval > 0; time = time.add(interval, 'minute')) yield time
}

function timesOf(schedule: Arguments, now: Dayjs): Iterable<Dayjs> {
  const hours = schedule.optional('hours')
  const minutes = schedule.optional('minutes')
  switch (schedule.optional('frequency_flag')) {
    case 'regular':
      return [dayjs(schedule.text('time_expression'))].filter((time) => time.isAfter(now))
    case 'minutes':
      return repeatEvery(0, Number(minutes), now)
    case 'hours':
      return repeatEvery(Number(hours), Number(minutes), now)
    case 'days':
      return cronTimes(`${minutes} ${hours} * * *`, now)
    case 'weeks':
      return cronTimes(`${minutes} ${hours} * * ${schedule.textList('weeks')}`, now)
    case 'months':
      return cronTimes(
        `${minutes} ${hours} * ${schedule.textList('months')} ${schedule.textList('weeks')}`,
        now,
      )
    case 'advance':
      return cronTimes(schedule.text('cron_expression'), now)
    default:
      return []
  }
}

export function settingsOf({ vault }: State, { sealedJson }: Task): Arguments {
  return new Arguments(JSON.parse(vault.open(sealedJson)))
}

/** Returns the next times at which a scheduled task starts. The result contains at most `count` times. */
export function nextRuns(schedule: Arguments, count: number, after = dayjs()): string[] {
  const end = schedule.optional('end_time')
  const runs: string[] = []
  for (const time of timesOf(schedule, after)) {
    if (end && time.isAfter(end)) break
    runs.push(time.format(TIME_FORMAT))
    if (runs.length >= count) break
  }
  return runs
}
