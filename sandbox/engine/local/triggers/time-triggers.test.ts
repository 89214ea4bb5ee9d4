/*
 * Checks when scheduled tasks start, by setting the clock and calling `tick` by hand instead of
 * waiting for seconds to pass. Each tick compares the planned start with the faked time, so the
 * order of the ticks matters: the first one only plans, and later ones announce or start the task.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine({ isOffline: true })
const name = '每日订单汇总'
const list = (path: string) => engine.post<{ records: { taskId: string }[]; total: number }>(path, { name })
const countStarts = async () => (await list('/api/robot/task-execute/list')).total

// A Saturday, half an hour before the daily task starts.
vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 1, 28, 9, 0, 0) })
afterAll(() => vi.useRealTimers())

/**
 * Month 1 is February, and 2026 has only 28 days in it, so the dates 29 and 30 mean March 1 and 2.
 */
function tickAt(date: number, hours: number, minutes: number, seconds: number): void {
  vi.setSystemTime(new Date(2026, 1, date, hours, minutes, seconds))
  engine.triggers.time.tick()
}

test('a scheduled task starts after a countdown, unless the user cancels this start', async () => {
  const [task] = (await list('/api/robot/triggerTask/page/list')).records
  const enable = (value: string) =>
    engine.get('/api/robot/triggerTask/enable', { taskId: task!.taskId, enable: value })
  const cancel = () => engine.post('/scheduler/crontab/cancel', { task_id: task?.taskId })
  await enable('1')
  // Plans the start for 9:30. No countdown is running yet, so there is nothing to cancel.
  tickAt(28, 9, 0, 0)
  await expect(cancel()).rejects.toThrow()

  // Eight seconds are left, which is within the countdown of ten. The second tick must not
  // announce the same start again.
  tickAt(28, 9, 29, 52)
  tickAt(28, 9, 29, 53)
  const msg = { task_name: name, task_id: task?.taskId, count_down: 8 }
  expect(engine.events).toEqual([{ type: 'crontab', msg }])
  await cancel()
  // Cancelling has moved the plan to the next day, so nothing starts now.
  tickAt(28, 9, 30, 0)
  expect(await countStarts()).toBe(0)

  tickAt(29, 9, 29, 55)
  expect(engine.events).toHaveLength(2)
  tickAt(29, 9, 30, 0)
  // The tick before has already planned the following day, so this one must not start the task
  // twice.
  tickAt(29, 9, 30, 1)
  expect(await countStarts()).toBe(1)

  await enable('0')
  tickAt(30, 9, 30, 0)
  expect(await countStarts()).toBe(1)
})

test('if a task runs every ten minutes from 9:00, the next start reported at 9:05 is 9:10', async () => {
  const { tasks, vault } = engine.wholeState
  const sealedJson = vault.encrypt(JSON.stringify({ frequency_flag: 'minutes', minutes: 10 }))
  const [task] = (await list('/api/robot/triggerTask/page/list')).records
  // The changed task is a new object, so the start planned for the old one no longer applies.
  tasks.change(task!.taskId, { enable: 1, sealedJson })
  const getNextStarts = (times: number) =>
    engine.post('/trigger/task/future', { task_id: task!.taskId, times })
  // Plans 9:10. Counting from the time of the request would wrongly give 9:15.
  tickAt(28, 9, 0, 0)
  tickAt(28, 9, 5, 0)
  expect(await getNextStarts(1)).toEqual({ next_exec_times: ['2026-02-28 09:10:00'] })
  expect(await getNextStarts(2)).toEqual({ next_exec_times: ['2026-02-28 09:10:00', '2026-02-28 09:20:00'] })
})

const signedInEngine = await startTestEngine()

test('a task that was due while the user was in another workspace is not started later', () => {
  const { tasks, taskRecords } = signedInEngine.wholeState
  for (const { id } of tasks.where((task) => task.name === name)) tasks.change(id, { enable: 1 })
  const tickIn = (workspace: string, date: number, minutes: number) => {
    signedInEngine.enter(workspace)
    vi.setSystemTime(new Date(2026, 2, date, 9, minutes))
    signedInEngine.triggers.time.tick()
  }
  tickIn('个人空间', 10, 0)
  // The switch discards the start planned for 9:30, and the return at 9:31 plans the next day.
  tickIn('东方贸易', 10, 30)
  tickIn('个人空间', 10, 31)
  expect(taskRecords.all()).toEqual([])
  tickIn('个人空间', 11, 30)
  expect(taskRecords.all()).toHaveLength(1)
})
