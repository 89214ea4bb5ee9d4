import type { LocalFamily } from '../family'
import { nextRuns, scheduleOf } from './schedule'

const MOST_TIMES = 1000

export const triggerRequests: LocalFamily = ({ post }, { state, taskQueue, timeTriggers }) => {
  const { tasks } = state

  // Triggers look at the tasks and at the session by themselves.
  post('/trigger/task/notify', () => null)
  post('/trigger/task/run', (args) => taskQueue.start(tasks.get(args.text('task_id'))))
  post('/scheduler/crontab/cancel', (args) => timeTriggers.cancel(tasks.get(args.text('task_id'))))

  post('/trigger/task/future', (args) => {
    const schedule = scheduleOf(state, tasks.get(args.text('task_id')))
    return { next_exec_times: nextRuns(schedule, args.count('times', MOST_TIMES)) }
  })
  post('/trigger/task/future_with_no_create', (args) => ({
    next_exec_times: nextRuns(args, args.count('times', MOST_TIMES)),
  }))
}
