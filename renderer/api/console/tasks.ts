import type { Paged } from '@/foundation/transport/envelope'
import { taskNotify, type TaskFilter, type TaskType } from '../engine/triggers'
import { get, orEmptyPage, orNoRows, post, type PageQuery } from '../request'

/** What a task does when one of its robots fails. */
export type ExceptionalMode = 'stop' | 'jump' | 'retry_stop' | 'retry_jump'

/** A published robot, on offer or in a task. */
export interface TaskRobotEntry {
  robotId: string
  robotName: string
  robotVersion?: string
  haveParam?: boolean
  /** True once the user has chosen it for a task. */
  checked?: boolean
  /** Its parameters with this task's values; empty until the user has set them. */
  paramJson?: string
}

export interface TriggerTask {
  /** Empty for a new one. */
  taskId: string
  name: string
  robotInfoList: TaskRobotEntry[]
  /** The `TriggerSettings`. */
  taskJson: string
  taskType: TaskType
  exceptional: ExceptionalMode
  enable: 0 | 1
  /** Minutes; 0 for no limit. */
  timeout: number
  queueEnable: 0 | 1
  retryNum: number
}

/** An older task may lack a field. */
export interface StoredTask extends Partial<Omit<TriggerTask, 'robotInfoList'>> {
  robotInfoVoList?: TaskRobotEntry[]
}

export interface TaskRow extends Pick<TriggerTask, 'taskId' | 'name' | 'taskType' | 'taskJson' | 'enable'> {
  robotNames: string
  createTime: string
}

/** The triggers are loaded anew after a task has changed. */
async function thenNotify(request: Promise<void>): Promise<void> {
  await request
  void taskNotify()
}

export const getScheduleLst = (query: TaskFilter & Partial<PageQuery>) =>
  orEmptyPage(post<Paged<TaskRow> | null>('/api/robot/triggerTask/page/list', query))
/** True when another task bears the name. */
export const isNameCopy = (query: { name: string }) =>
  get<boolean>('/api/robot/triggerTask/isNameCopy', query)
export const getRobotList = (query: { name: string }) =>
  orNoRows(get<TaskRobotEntry[] | null>('/api/robot/triggerTask/robotExe/list', query))
export const getTaskInfo = (query: { taskId: string }) =>
  get<StoredTask | null>('/api/robot/triggerTask/get', query)
export const insertTask = (task: TriggerTask) => thenNotify(post('/api/robot/triggerTask/insert', task))
export const updateTask = (task: TriggerTask) => thenNotify(post('/api/robot/triggerTask/update', task))
export const deleteTask = (query: { taskId: string }) =>
  thenNotify(get('/api/robot/triggerTask/delete', query))
export const enableTask = (query: { taskId: string; enable: 0 | 1 }) =>
  thenNotify(get('/api/robot/triggerTask/enable', query))
