import type { Paged } from '@/foundation/transport/envelope'
import { taskNotify, type TaskFilter, type TaskType } from '../engine/triggers'
import { get, resolveToPage, resolveToList, post, type PageQuery } from '../request'

/** What a task does when one of its robots fails. */
export type ExceptionalMode = 'stop' | 'jump' | 'retry_stop' | 'retry_jump'

/** A published robot that belongs to a task, or can be added to one. */
export interface TaskRobotEntry {
  robotId: string
  robotName: string
  robotVersion?: string
  haveParam?: boolean
  /** Whether the user has selected this robot for the task. */
  checked?: boolean
  /**
   * The parameters of the robot with their values for this task, as JSON text. Empty until the user has set
   * the values.
   */
  paramJson?: string
}

export interface TriggerTask {
  /** The id of the task. Empty for a new task. */
  taskId: string
  name: string
  robotInfoList: TaskRobotEntry[]
  /** The settings of the trigger that starts the task, as the JSON text of `TriggerSettings`. */
  taskJson: string
  taskType: TaskType
  exceptional: ExceptionalMode
  enable: 0 | 1
  /** The time limit for the task in minutes; 0 means no limit. */
  timeout: number
  queueEnable: 0 | 1
  retryNum: number
}

/**
 * A task as the server returns it. Tasks that were saved by an older version of the client may lack some
 * fields.
 */
export interface StoredTask extends Partial<Omit<TriggerTask, 'robotInfoList'>> {
  robotInfoVoList?: TaskRobotEntry[]
}

export interface TaskRow extends Pick<TriggerTask, 'taskId' | 'name' | 'taskType' | 'taskJson' | 'enable'> {
  robotNames: string
  createTime: string
}

/**
 * Waits until the server has changed a task. Then tells the engine to load the triggers of all tasks again.
 */
async function thenReloadTriggers(request: Promise<void>): Promise<void> {
  await request
  void taskNotify()
}

export const getScheduleLst = (query: TaskFilter & Partial<PageQuery>) =>
  resolveToPage(post<Paged<TaskRow> | null>('/api/robot/triggerTask/page/list', query))
/** Resolves to true if another task already has this name. */
export const isNameCopy = (query: { name: string }) =>
  get<boolean>('/api/robot/triggerTask/isNameCopy', query)
export const getRobotList = (query: { name: string }) =>
  resolveToList(get<TaskRobotEntry[] | null>('/api/robot/triggerTask/robotExe/list', query))
export const getTaskInfo = (query: { taskId: string }) =>
  get<StoredTask | null>('/api/robot/triggerTask/get', query)
export const insertTask = (task: TriggerTask) =>
  thenReloadTriggers(post('/api/robot/triggerTask/insert', task))
export const updateTask = (task: TriggerTask) =>
  thenReloadTriggers(post('/api/robot/triggerTask/update', task))
export const deleteTask = (query: { taskId: string }) =>
  thenReloadTriggers(get('/api/robot/triggerTask/delete', query))
export const enableTask = (query: { taskId: string; enable: 0 | 1 }) =>
  thenReloadTriggers(get('/api/robot/triggerTask/enable', query))
