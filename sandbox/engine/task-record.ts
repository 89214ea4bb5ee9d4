import type { Task } from './requests/tasks'
import type { State } from './state'
import type { Row } from './table'
import { currentTime } from './time'

/** What a run of a task leaves behind. */
export interface TaskRecord {
  taskId: string
  taskName: string
  taskType: string
  /** Which run of its task this is, counted from 1. */
  count: number
  taskStartTime: string
  /** Empty while it runs, and for good when the engine has ended before it. */
  taskEndTime: string
  taskExecuteStatus: 'executing' | 'success' | 'start_error' | 'exe_error' | 'cancel'
}

/** What the run of one of its robots leaves behind. */
export interface RobotRecord {
  taskRecordId: string
  robotId: string
  robotName: string
  robotVersion: string
  startTime: string
  endTime: string
  /** In seconds. */
  executeTime: number
  result: 'robotExecute' | 'robotSuccess' | 'robotFail' | 'robotCancel'
}

export function openTaskRecord({ taskRecords }: State, { id, name, taskType }: Row<Task>): Row<TaskRecord> {
  const last = taskRecords.where(({ taskId }) => taskId === id).at(-1)
  return taskRecords.add({
    taskId: id,
    taskName: name,
    taskType,
    count: (last?.count ?? 0) + 1,
    taskStartTime: currentTime(),
    taskEndTime: '',
    taskExecuteStatus: 'executing',
  })
}

export function closeTaskRecord(state: State, id: string, status: TaskRecord['taskExecuteStatus']): void {
  state.taskRecords.change(id, { taskEndTime: currentTime(), taskExecuteStatus: status })
}

/** Whatever ran when the engine ended has been broken off. */
export function closeLeftRecords({ taskRecords, robotRecords }: State): void {
  for (const { id } of taskRecords.where((record) => record.taskExecuteStatus === 'executing')) {
    taskRecords.change(id, { taskExecuteStatus: 'cancel' })
  }
  for (const { id } of robotRecords.where((record) => record.result === 'robotExecute')) {
    robotRecords.change(id, { result: 'robotCancel' })
  }
}
