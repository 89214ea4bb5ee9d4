import { get, post, quiet, type PageQuery } from '../request'

export interface TaskQueueConfig {
  max_length: number
  max_wait_minutes: number
  deduplicate: boolean
}

/** A run of a task that waits for its turn. */
export interface QueueEntry {
  unique_id: string
}

/** When a task fires; which fields count depends on the frequency. */
export interface Schedule {
  frequency_flag: 'regular' | 'advance' | 'minutes' | 'hours' | 'days' | 'weeks' | 'months'
  time_expression?: string
  cron_expression?: string
  minutes?: number
  hours?: number
  weeks?: number[]
  months?: number[]
}

interface FutureTimes {
  next_exec_times: string[]
}

/** Signed in, tasks changed, signed out. */
export type TriggerEvent = 'login' | 'normal' | 'exit'

/** Tells the engine's trigger service; whether it hears is never the caller's concern. */
export const taskNotify = (notice: { event: TriggerEvent } = { event: 'normal' }) =>
  post('/trigger/task/notify', notice, quiet).catch(() => undefined)

export const manualTrigger = (task: { task_id: string }) => post('/trigger/task/run', task)
export const taskCancel = (task: { task_id: string }) => post('/scheduler/crontab/cancel', task)
export const taskFutureTime = (query: { task_id: string; times: number }) =>
  post<FutureTimes>('/trigger/task/future', query)
export const taskFutureTimeNoCreate = (schedule: Schedule & { times: number }) =>
  post<FutureTimes>('/trigger/task/future_with_no_create', schedule, quiet)

export const getTaskQueueList = (query: PageQuery & { name: string; taskType: string }) =>
  get<{ current_tasks: QueueEntry[]; pagination: { total: number } }>('/trigger/task/queue/status', query)
export const removeTaskQueue = (entries: { unique_id: string[] }) =>
  post('/trigger/task/queue/remove', entries)
export const getTaskQueueConfig = () => get<TaskQueueConfig>('/trigger/task/queue/config')
export const updateTaskQueueConfig = (config: TaskQueueConfig) => post('/trigger/task/queue/config', config)
