/*
 * Starts and cancels tasks on request, and calculates their coming start times with `nextRuns`.
 */
import { nextRuns, scheduleOf } from '../schedule'
import type { RequestFamily } from '../service'

export const triggerRequests: RequestFamily = ({ post }, { state, taskQueue, timeTriggers }) => {
  const { tasks } = state

  // Triggers look at the tasks and at the session by themselves.
  post('/trigger/task/notify', () => null)
  post('/trigger/task/run', (args) => taskQueue.start(tasks.get(args.text('task_id'))))
  post('/scheduler/crontab/cancel', (args) => timeTriggers.cancel(tasks.get(args.text('task_id'))))

  post('/trigger/task/future', (args) => {
    // The schedule comes from a stored task here; the request below takes it from its own
    // arguments, so that a task can be previewed before it is saved.
    const schedule = scheduleOf(state, tasks.get(args.text('task_id')))
    return { next_exec_times: nextRuns(schedule, Number(args.text('times'))) }
  })
  post('/trigger/task/future_with_no_create', (args) => ({
    next_exec_times: nextRuns(args, Number(args.text('times'))),
  }))
}
