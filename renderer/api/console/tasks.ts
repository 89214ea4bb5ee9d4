import type { Paged } from '@/foundation/transport/envelope'
import { taskNotify } from '../engine/triggers'
import { get, orEmptyPage, post, type PageQuery } from '../request'

export interface TriggerTask {
  /** Empty for a new one. */
  taskId: string
  name: string
  taskType: string
  taskJson: string
}

/** A published robot that a task may run. */
export interface TaskRobot {
  robotId: string
  robotName: string
}

/** The triggers are loaded anew after a task has changed. */
async function thenNotify(request: Promise<void>): Promise<void> {
  await request
  void taskNotify()
}

export const getScheduleLst = (query: PageQuery & { name: string; taskType: string }) =>
  orEmptyPage(post<Paged<TriggerTask> | null>('/api/robot/triggerTask/page/list', query))
export const isNameCopy = (query: { name: string }) =>
  get<boolean>('/api/robot/triggerTask/isNameCopy', query)
export const getRobotList = (query: { name: string }) =>
  get<TaskRobot[]>('/api/robot/triggerTask/robotExe/list', query)
export const getTaskInfo = (query: { taskId: string }) =>
  get<TriggerTask>('/api/robot/triggerTask/get', query)
export const insertTask = (task: TriggerTask) => thenNotify(post('/api/robot/triggerTask/insert', task))
export const updateTask = (task: TriggerTask) => thenNotify(post('/api/robot/triggerTask/update', task))
export const deleteTask = (query: { taskId: string }) =>
  thenNotify(get('/api/robot/triggerTask/delete', query))
export const enableTask = (query: { taskId: string; enable: 0 | 1 }) =>
  thenNotify(get('/api/robot/triggerTask/enable', query))
