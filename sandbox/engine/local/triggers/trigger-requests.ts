import { getRequestLanguage } from '../../base/language'
import type { LocalRequestGroup } from '../local-request-group'
import { calculateNextStarts } from './schedule'

const MOST_TIMES = 1000

export const triggerRequests: LocalRequestGroup = ({ post }, { state, executor, taskQueue, triggers }) => {
  const { tasks } = state

  post('/trigger/task/notify', (args, request) => {
    executor.language = getRequestLanguage(request)
    const event = args.text('event')
    if (event !== 'normal') triggers.isAwake = event === 'login'
    // The engine checks every second whether a task has to start. If a task watches a folder, the first check
    // only lists the files, and the next checks find the changes. So do the first check immediately, to
    // notice changes as early as possible.
    triggers.tick()
  })
  post('/trigger/task/run', (args) => taskQueue.start(tasks.get(args.text('task_id'))))
  post('/scheduler/crontab/cancel', (args) => triggers.cancel(tasks.get(args.text('task_id'))))

  post('/trigger/task/future', (args) => ({
    next_exec_times: triggers.time.next(tasks.get(args.text('task_id')), args.count('times', MOST_TIMES)),
  }))
  post('/trigger/task/future_with_no_create', (args) => ({
    next_exec_times: calculateNextStarts(args, args.count('times', MOST_TIMES)),
  }))
}
