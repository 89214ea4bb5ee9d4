import { languageOf } from '../../base/language'
import type { LocalFamily } from '../family'
import { nextRuns } from './schedule'

const MOST_TIMES = 1000

export const triggerRequests: LocalFamily = ({ post }, { state, executor, taskQueue, triggers }) => {
  const { tasks } = state

  post('/trigger/task/notify', (args, request) => {
    executor.language = languageOf(request)
    const event = args.text('event')
    if (event !== 'normal') triggers.isAwake = event === 'login'
    // Triggers look at the tasks by themselves, but a new folder is not to miss its first second.
    triggers.tick()
  })
  post('/trigger/task/run', (args) => taskQueue.start(tasks.get(args.text('task_id'))))
  post('/scheduler/crontab/cancel', (args) => triggers.cancel(tasks.get(args.text('task_id'))))

  post('/trigger/task/future', (args) => ({
    next_exec_times: triggers.time.next(tasks.get(args.text('task_id')), args.count('times', MOST_TIMES)),
  }))
  post('/trigger/task/future_with_no_create', (args) => ({
    next_exec_times: nextRuns(args, args.count('times', MOST_TIMES)),
  }))
}
