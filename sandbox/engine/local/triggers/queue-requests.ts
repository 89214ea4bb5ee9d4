/*
 * Serves the HTTP requests that show and edit the task queue. Listing joins the waiting runs with
 * their tasks, filters them, cuts out one page and only then decrypts the settings of the tasks on
 * that page. Removal deletes waiting runs directly from the state, while the settings go through
 * `taskQueue.config`.
 */
import { selectPage } from '../../http/select-page'
import type { LocalRequestGroup } from '../local-request-group'

export const taskQueueRequests: LocalRequestGroup = ({ get, post }, { state, taskQueue }) => {
  const { tasks, vault, waitingRuns } = state

  get('/trigger/task/queue/status', (args) => {
    const name = args.optionalText('name')
    // The place is taken before filtering, so it is the position in the whole queue: the second of
    // three runs keeps place 2 even if it is the only match.
    const entries = taskQueue
      .waiting()
      .flatMap((run, index) =>
        tasks.has(run.taskId) ? { run, place: index + 1, task: tasks.get(run.taskId) } : [],
      )
      .filter(({ task }) => task.name.includes(name) && args.matchesFilter('taskType', task.taskType))
    const { records, total } = selectPage(entries, args)
    return {
      current_tasks: records.map(({ run, place, task }) => ({
        unique_id: run.id,
        status_index: place,
        trigger_name: task.name,
        callback_project_ids: task.robots.map(({ robotName }) => ({ robotName })),
        enqueue_time: run.enqueueTime,
        expire_time: taskQueue.expireTimeOf(run),
        task_type: task.taskType,
        trigger_json: vault.decrypt(task.sealedJson),
      })),
      pagination: { total },
    }
  })
  post('/trigger/task/queue/remove', (args) => {
    const ids = args.list('unique_id')
    waitingRuns.removeWhere(({ id }) => ids.includes(id))
  })
  get('/trigger/task/queue/config', () => {
    const { max_length, max_wait_minutes, deduplicate } = taskQueue.config
    return { max_length, max_wait_minutes, deduplicate }
  })
  post('/trigger/task/queue/config', (args) => {
    // A new waiting limit also applies to runs already in the queue, because their expiry is
    // calculated from the current settings.
    taskQueue.config = {
      max_length: args.wholeNumber('max_length'),
      max_wait_minutes: args.wholeNumber('max_wait_minutes'),
      deduplicate: args.isTrue('deduplicate'),
    }
  })
}
