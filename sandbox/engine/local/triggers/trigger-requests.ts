import { languageOf } from '../../base/language'
import type { LocalFamily } from '../family'
import { nextRuns, settingsOf } from './schedule'

const MOST_TIMES = 1000

export const triggerRequests: LocalFamily = (
  { post },
  { state, executor, taskQueue, timeTriggers, fileTriggers },
) => {
  const { tasks } = state

  post('/trigger/task/notify', (_, request) => {
    executor.language = languageOf(request)
    // Triggers look at the tasks by themselves, but a new folder is not to miss its first second.
    fileTriggers.tick()
  })
  post('/trigger/task/run', (args) => taskQueue.start(tasks.get(args.text('task_id'))))
  post('/scheduler/crontab/cancel', (args) => {
    const task = tasks.get(args.text('task_id'))
    const triggers = task.taskType === 'file' ? fileTriggers : timeTriggers
    triggers.cancel(task)
  })

  post('/trigger/task/future', (args) => {
    const schedule = settingsOf(state, tasks.get(args.text('task_id')))
    return { next_exec_times: nextRuns(schedule, args.count('times', MOST_TIMES)) }
  })
  post('/trigger/task/future_with_no_create', (args) => ({
    next_exec_times: nextRuns(args, args.count('times', MOST_TIMES)),
  }))
}
