/** The stored result of a task's run. */
export interface TaskRecord {
  workspaceId: string
  taskId: string
  taskName: string
  taskType: string
  /** The number of this run. The runs of each task are counted from 1. */
  count: number
  taskStartTime: string
  /** When the run ended. Empty while the task is running, and also if the engine was ended during the run. */
  taskEndTime: string
  taskExecuteStatus: 'executing' | 'success' | 'start_error' | 'exe_error' | 'cancel'
}
