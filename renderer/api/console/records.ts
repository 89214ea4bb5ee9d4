import type { Paged } from '@/foundation/transport/envelope'
import type { TaskType } from '../engine/triggers'
import { resolveToPage, post, type PageQuery } from '../request'

export type RobotResult = 'robotSuccess' | 'robotFail' | 'robotCancel' | 'robotExecute'
export type TaskExecuteStatus = 'executing' | 'success' | 'start_error' | 'exe_error' | 'cancel'

/** The record of one run of a robot. */
export interface RobotExecuteRecord {
  executeId: string
  robotId: string
  robotName?: string
  robotVersion?: string | number
  taskName?: string
  startTime: string
  endTime: string
  /** The duration of the run in seconds. */
  executeTime: number | null
  result: RobotResult
  dataTablePath?: string
  videoLocalPath?: string
  /** '0' if the screen recording of the run exists on this computer, otherwise '1'. */
  videoExist?: '0' | '1'
  children?: RobotExecuteRecord[]
}

/** The record of one execution of a task, which may run several robots. */
export interface TaskExecuteRecord {
  taskExecuteId: string
  taskId: string
  taskName: string
  /** The number of this execution of the task, starting at 1. */
  count?: number
  taskType: TaskType
  taskStartTime: string
  taskEndTime: string
  taskExecuteStatus: TaskExecuteStatus
  robotExecuteRecordList?: (RobotExecuteRecord & { recordId: string })[]
}

export interface RobotRecordFilter extends Partial<PageQuery> {
  robotName: string
  robotId: string
  result?: RobotResult | ''
}

export interface TaskRecordFilter extends Partial<PageQuery> {
  robotName: string
  robotId: string
  taskName?: string
  status?: TaskExecuteStatus | ''
  taskType?: TaskType | ''
}

export const getRobotRecordList = (query: RobotRecordFilter & { startTime: string; endTime: string }) =>
  resolveToPage(post<Paged<RobotExecuteRecord> | null>('/api/robot/robot-record/list', query))
export const getTaskExecuteLst = (query: TaskRecordFilter & { startDate: string; endDate: string }) =>
  resolveToPage(post<Paged<TaskExecuteRecord> | null>('/api/robot/task-execute/list', query))

/** Deletes the records of runs. Resolves to a message that is shown to the user, or to null. */
export const deleteRobotExecuteRecords = (recordIds: string[]) =>
  post<string | null>('/api/robot/robot-record/delete-robot-execute-records', { recordIds })
export const batchDeleteTaskExecute = (taskExecuteIdList: string[]) =>
  post<string | null>('/api/robot/task-execute/batch-delete', { taskExecuteIdList })

/** Resolves to the log of a run: the JSON text of a list of objects with `event_time` and `data`. */
export const getRobotRecordLog = (executeId: string) =>
  post<string>('/api/robot/robot-record/log', { executeId })
