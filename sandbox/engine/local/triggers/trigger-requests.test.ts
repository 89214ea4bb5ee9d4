/*
 * Asks the engine for upcoming start times, first for schedules sent with the request and then for
 * a stored task. The date is frozen at a Saturday, 20 seconds after 9:30, so a start at 9:30 has
 * just passed and the results are exact.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()

interface Plan {
  next_exec_times: string[]
}

// This day is a Saturday.
vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 1, 28, 9, 30, 20) })
afterAll(() => vi.useRealTimers())

const time = { hours: 9, minutes: 30 }

test.each<[settings: object, times: string[]]>([
  [{ frequency_flag: 'regular', time_expression: '2026-03-01 08:00:00' }, ['2026-03-01 08:00:00']],
  [{ frequency_flag: 'regular', time_expression: '2026-02-28 08:00:00' }, []],
  [{ frequency_flag: 'minutes', minutes: 20 }, ['2026-02-28 09:50:20', '2026-02-28 10:10:20']],
  [{ frequency_flag: 'hours', ...time }, ['2026-02-28 19:00:20', '2026-03-01 04:30:20']],
  [{ frequency_flag: 'days', ...time }, ['2026-03-01 09:30:00', '2026-03-02 09:30:00']],
  [{ frequency_flag: 'days', ...time, end_time: '2026-03-01 10:00:00' }, ['2026-03-01 09:30:00']],
  [{ frequency_flag: 'weeks', ...time, weeks: [6, 0] }, ['2026-03-01 09:30:00', '2026-03-02 09:30:00']],
  [
    { frequency_flag: 'months', ...time, weeks: [5], months: [2] },
    ['2027-02-06 09:30:00', '2027-02-13 09:30:00'],
  ],
  [
    { frequency_flag: 'advance', cron_expression: '*/40 9-17/8 * * Mon-fri' },
    ['2026-03-02 09:00:00', '2026-03-02 09:40:00'],
  ],
  [
    { frequency_flag: 'advance', cron_expression: '0 0 29 feb 7' },
    ['2032-02-29 00:00:00', '2060-02-29 00:00:00'],
  ],
  [
    { frequency_flag: 'advance', cron_expression: '0 9 * * */7' },
    ['2026-03-02 09:00:00', '2026-03-09 09:00:00'],
  ],
  [{ frequency_flag: 'advance', cron_expression: '0 0 31 2 *' }, []],
])(
  'on 2026-02-28 at 09:30:20, the next start times of a task with the schedule %j are %j',
  async (settings, times) => {
    const plan = await engine.post<Plan>('/trigger/task/future_with_no_create', { times: 2, ...settings })
    expect(plan.next_exec_times).toEqual(times)
  },
)

// Covers an empty text, a value out of range, too few and too many fields, a step of zero, a
// reversed range, an unsupported letter and an empty list item.
test.each([
  '',
  '61 * * * *',
  '0 9 * *',
  '0 9 * * * *',
  '*/0 * * * *',
  '5-1 * * * *',
  '0 9 L * *',
  '1,,2 * * * *',
])(
  'if a schedule has the invalid cron expression %j, the request for the next start times fails',
  async (cron_expression) => {
    const settings = { frequency_flag: 'advance', cron_expression, times: 2 }
    await expect(engine.post('/trigger/task/future_with_no_create', settings)).rejects.toThrow()
  },
)

test('a request with the id of a scheduled task returns the next start time of this task', async () => {
  const { records } = await engine.post<{ records: { taskId: string }[] }>(
    '/api/robot/triggerTask/page/list',
    { name: '每日订单汇总' },
  )
  // The stored task is due daily at 9:30, which has passed today, so the next start is tomorrow.
  const plan = await engine.post<Plan>('/trigger/task/future', { task_id: records[0]?.taskId, times: 1 })
  expect(plan.next_exec_times).toEqual(['2026-03-01 09:30:00'])
})

// The values are no number, too small, not whole and too large. A schedule by minutes never ends
// by itself, so only `times` limits the length of the answer.
test.each(['abc', 0, 1.5, 1e9])(
  'if a request for start times contains the invalid number %j, the response has the status 400',
  async (times) => {
    const settings = { frequency_flag: 'minutes', minutes: 1, times }
    await expect(engine.post('/trigger/task/future_with_no_create', settings)).rejects.toThrow('HTTP 400')
  },
)
