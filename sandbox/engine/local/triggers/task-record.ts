/*
 * Keeps the history of task runs. A record is opened as `executing` and later closed with its
 * final status; a refused task goes through both steps at once. Records that no run will close any
 * more are cancelled at the next start of the engine.
 */
import type { Row } from '../../base/table'
import { currentTime } from '../../base/time'
import type { Task } from '../../state/rows/task'
import type { TaskRecord } from '../../state/rows/task-record'
import type { State } from '../../state/state'

export function openTaskRecord(
  { taskRecords }: State,
  { id, workspaceId, name, taskType }: Row<Task>,
): Row<TaskRecord> {
  // Numbers the runs of each task separately: the first gets 1, and one after a run with count 4
  // gets 5.
  const last = taskRecords.where(({ taskId }) => taskId === id).at(-1)
  return taskRecords.add({
    workspaceId,
    taskId: id,
    taskName: name,
    taskType,
    count: (last?.count ?? 0) + 1,
    taskStartTime: currentTime(),
    taskEndTime: '',
    taskExecuteStatus: 'executing',
  })
}

export function closeTaskRecord(
  state: State,
  recordId: string,
  status: TaskRecord['taskExecuteStatus'],
): void {
  state.taskRecords.change(recordId, { taskEndTime: currentTime(), taskExecuteStatus: status })
}

/**
 * Has to be called when the engine starts. If tasks or robots were still running when the engine ended, their
 * records are marked as cancelled.
 */
export function cancelUnfinishedRecords({ taskRecords, robotRecords }: State): void {
  for (const { id } of taskRecords.where((record) => record.taskExecuteStatus === 'executing')) {
    // Only the status changes, so the end time stays empty.
    taskRecords.change(id, { taskExecuteStatus: 'cancel' })
  }
  for (const { id } of robotRecords.where((record) => record.result === 'robotExecute')) {
    robotRecords.change(id, { result: 'robotCancel' })
  }
}
