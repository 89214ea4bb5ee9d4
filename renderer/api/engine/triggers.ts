import type { Paged } from '@/foundation/transport/envelope'
import { get, retryUntilAvailable, post, quiet, type PageQuery } from '../request'

export const TASK_TYPES = ['manual', 'schedule', 'file', 'mail', 'hotKey'] as const
export type TaskType = (typeof TASK_TYPES)[number]

export interface TaskQueueConfig {
  max_length: number
  max_wait_minutes: number
  deduplicate: boolean
}

/** A task in the queue, which waits until the tasks before it have ended. */
export interface TaskQueueItem {
  unique_id: string
  /** The position of the task in the queue. */
  status_index: number
  trigger_name: string
  callback_project_ids: { robotName: string }[]
  enqueue_time: string
  expire_time: string
  task_type: TaskType
  trigger_json: string
}

export type FrequencyFlag = 'regular' | 'minutes' | 'hours' | 'days' | 'weeks' | 'months' | 'advance'

/** The schedule that starts a task. `frequency_flag` determines which of the other fields are used. */
export interface Schedule {
  frequency_flag: FrequencyFlag
  time_expression?: string
  cron_expression?: string
  minutes?: number
  hours?: number
  /** The weekdays on which the task starts; 0 is Monday. */
  weeks?: number[]
  months?: number[]
  end_time?: string
}

export const FILE_EVENTS = ['create', 'delete', 'update', 'rename'] as const

export interface FileTrigger {
  directory: string
  relative_sub_path: boolean
  events: (typeof FILE_EVENTS)[number][]
  files_or_type: string[]
}

export interface MailTrigger {
  mail_flag?: string
  interval_time: number
  attachment: boolean
  sender_text: string
  receiver_text: string
  theme_text: string
  content_text: string
  condition: 'and' | 'or' | 'all' | ''
  user_mail: string
  /**
   * The authorization code of the mailbox. Like a password, it must never be displayed, logged or written to
   * the browser storage.
   */
  user_authorization: string
  custom_mail_server?: string
  custom_mail_port?: string
}

export interface HotkeyTrigger {
  /** The keys of the hotkey: first the modifier keys, such as Ctrl, and then the other key. */
  shortcuts: string[]
}

/** The settings of a task's trigger. Tasks store them as JSON text in `taskJson`. */
export type TriggerSettings = Partial<Schedule & FileTrigger & MailTrigger & HotkeyTrigger>

export interface TaskFilter {
  name: string
  taskType?: TaskType | ''
}

interface TaskQueuePage {
  current_tasks?: TaskQueueItem[]
  pagination?: { total: number }
}

interface FutureTimes {
  next_exec_times?: string[]
}

/**
 * Events after which the engine must load the triggers of tasks again. `login`: the user has signed in,
 * switched to another workspace, or opened the home screen or the editor, or the engine has started again.
 * `normal`: a task was changed. `exit`: the user has signed out.
 */
type TriggerEvent = 'login' | 'normal' | 'exit'

/**
 * Tells the engine that the triggers of tasks may have changed. The returned promise never rejects, so the
 * caller needn't handle failures.
 */
export const taskNotify = (notice: { event: TriggerEvent } = { event: 'normal' }) =>
  retryUntilAvailable(() => post('/trigger/task/notify', notice, quiet)).catch(() => undefined)

export const manualTrigger = (task: { task_id: string }) => post('/trigger/task/run', task)
export const taskCancel = (task: { task_id: string }) => post('/scheduler/crontab/cancel', task)
export const taskFutureTime = (query: { task_id: string; times: number }) =>
  post<FutureTimes | null>('/trigger/task/future', query)
/** Resolves to the next times at which a schedule would start a task. The task doesn't have to exist yet. */
export const taskFutureTimeNoCreate = (schedule: Schedule & { times: number }) =>
  post<FutureTimes | null>('/trigger/task/future_with_no_create', schedule, quiet)

export async function getTaskQueueList(
  query: TaskFilter & Partial<PageQuery>,
): Promise<Paged<TaskQueueItem>> {
  const page = await get<TaskQueuePage | null>('/trigger/task/queue/status', query)
  return {
    records: (page?.current_tasks ?? []).map((run) => ({
      ...run,
      callback_project_ids: run.callback_project_ids ?? [],
    })),
    total: page?.pagination?.total ?? 0,
  }
}
export const removeTaskQueue = (entries: { unique_id: string[] }) =>
  post('/trigger/task/queue/remove', entries)
export const getTaskQueueConfig = () => get<TaskQueueConfig>('/trigger/task/queue/config')
export const updateTaskQueueConfig = (config: TaskQueueConfig) => post('/trigger/task/queue/config', config)
