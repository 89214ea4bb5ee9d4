import type { Paged } from '@/foundation/transport/envelope'
import { get, patiently, post, quiet, type PageQuery } from '../request'

export const TASK_TYPES = ['manual', 'schedule', 'file', 'mail', 'hotKey'] as const
export type TaskType = (typeof TASK_TYPES)[number]

export interface TaskQueueConfig {
  max_length: number
  max_wait_minutes: number
  deduplicate: boolean
}

/** A run of a task that waits for its turn. */
export interface TaskQueueItem {
  unique_id: string
  /** Its place in the queue. */
  status_index: number
  trigger_name: string
  callback_project_ids: { robotName: string }[]
  enqueue_time: string
  expire_time: string
  task_type: TaskType
  trigger_json: string
}

export type FrequencyFlag = 'regular' | 'minutes' | 'hours' | 'days' | 'weeks' | 'months' | 'advance'

/** When a task fires; which fields count depends on the frequency. */
export interface Schedule {
  frequency_flag: FrequencyFlag
  time_expression?: string
  cron_expression?: string
  minutes?: number
  hours?: number
  /** Weekdays, from 0 for Monday. */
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
  /** Opens the mailbox: never to be shown, logged or kept in the page's storage. */
  user_authorization: string
  custom_mail_server?: string
  custom_mail_port?: string
}

export interface HotkeyTrigger {
  /** The modifiers, then the key. */
  shortcuts: string[]
}

/** What a task's `taskJson` holds: the settings of its own trigger type. */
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

/** Signed in, tasks changed, signed out. */
type TriggerEvent = 'login' | 'normal' | 'exit'

/** Tells the engine's trigger service; whether it hears is never the caller's concern. */
export const taskNotify = (notice: { event: TriggerEvent } = { event: 'normal' }) =>
  patiently(() => post('/trigger/task/notify', notice, quiet)).catch(() => undefined)

export const manualTrigger = (task: { task_id: string }) => post('/trigger/task/run', task)
export const taskCancel = (task: { task_id: string }) => post('/scheduler/crontab/cancel', task)
export const taskFutureTime = (query: { task_id: string; times: number }) =>
  post<FutureTimes | null>('/trigger/task/future', query)
/** The same for a schedule that belongs to no task yet. */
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
