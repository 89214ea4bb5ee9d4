/*
 * Sends the requests about trigger tasks, through the shared HTTP client. Tasks are stored under
 * `/api/robot`, while the engine's service under `/trigger` and `/scheduler` runs them and manages
 * the queue. Inserting, updating, deleting or enabling a task goes through `thenNotify`, which
 * tells the engine afterwards that tasks have changed. Paged lists go through `pageOf`, which
 * returns the page itself. Most other functions return the whole answer of the client.
 */
import type { Paged } from './envelope'
import { http_default } from './http'

/**
 * The index signature admits further fields, so a misspelled optional field isn't reported by the
 * type checker.
 */
export interface TriggerTask {
  /** Empty for a new one. */
  taskId: string
  name: string
  taskType: string
  [field: string]: unknown
}

export interface TaskQueueConfig {
  max_length: number
  max_wait_minutes: number
  deduplicate: boolean
}

interface FutureTimes {
  next_exec_times: string[]
}

/** Signed in, tasks changed, signed out. */
export type TriggerEvent = 'login' | 'normal' | 'exit'

/**
 * Without `bind`, the methods would lose their `this` when called as plain functions.
 */
const get = http_default.get.bind(http_default)
const post = http_default.post.bind(http_default)

/**
 * If `data` is null, this returns an empty page, so callers can read `records` and `total` without
 * a check.
 */
async function pageOf<Entry>(path: string, query: object): Promise<Paged<Entry>> {
  const { data } = await post<Paged<Entry> | null>(path, query)
  return data || { records: [], total: 0 }
}

/** Tells the engine's trigger service; whether it hears is never the caller's concern. */
export const taskNotify = (notice: { event: TriggerEvent } = { event: 'normal' }) =>
  post('/trigger/task/notify', notice, { toast: false }).catch(() => undefined)

/** The triggers are loaded anew after a task has changed. */
async function thenNotify<Answer>(request: Promise<Answer>): Promise<Answer> {
  // If the request fails, this line throws and no notice is sent.
  const answer = await request
  // Not awaited, so a slow engine doesn't delay the answer. `taskNotify` catches its own failures,
  // so there is no unhandled rejection.
  void taskNotify()
  return answer
}

// Tasks, kept by the console
export const getScheduleLst = (query: object) =>
  pageOf<TriggerTask>('/api/robot/triggerTask/page/list', query)
export const getTaskExecuteLst = <Entry>(query: object) =>
  pageOf<Entry>('/api/robot/task-execute/list', query)
export const isNameCopy = async (query: { name: string }) =>
  (await get<boolean>('/api/robot/triggerTask/isNameCopy', query)).data
export const getRobotList = <Robot>(query: { name: string }) =>
  get<Robot[]>('/api/robot/triggerTask/robotExe/list', query)
export const getTaskInfo = (query: { taskId: string }) =>
  get<TriggerTask>('/api/robot/triggerTask/get', query)
export const insertTask = (task: TriggerTask) => thenNotify(post('/api/robot/triggerTask/insert', task))
export const updateTask = (task: TriggerTask) => thenNotify(post('/api/robot/triggerTask/update', task))
export const deleteTask = (query: { taskId: string }) =>
  thenNotify(get('/api/robot/triggerTask/delete', query))
/**
 * `enable` is a number, not a boolean: 1 or 0 in the query.
 */
export const enableTask = (query: { taskId: string; enable: 0 | 1 }) =>
  thenNotify(get('/api/robot/triggerTask/enable', query))

// The engine's trigger service
export const manualTrigger = (task: { task_id: string }) => post('/trigger/task/run', task)
/**
 * The requests to the engine name the field `task_id`, those for stored tasks `taskId`.
 */
export const taskCancel = (task: { task_id: string }) => post('/scheduler/crontab/cancel', task)
export const taskFutureTime = (query: { task_id: string; times: number }) =>
  post<FutureTimes>('/trigger/task/future', query)
/**
 * Takes the schedule itself instead of a task id. With `toast: false` the client shows no error
 * message, but the promise still rejects.
 */
export const taskFutureTimeNoCreate = (schedule: object) =>
  post<FutureTimes>('/trigger/task/future_with_no_create', schedule, { toast: false })
export const getTaskQueueList = <Entry>(query: object) =>
  get<{ current_tasks: Entry[]; pagination: { total: number } }>('/trigger/task/queue/status', query)
export const removeTaskQueue = (entries: { unique_id: string[] }) =>
  post('/trigger/task/queue/remove', entries)
export const getTaskQueueConfig = () => get<TaskQueueConfig>('/trigger/task/queue/config')
export const updateTaskQueueConfig = (config: TaskQueueConfig) => post('/trigger/task/queue/config', config)
