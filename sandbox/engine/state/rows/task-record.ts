/** The run record of a task: when the task ran, and with which result. */
export interface TaskRecord {
  workspaceId: string
  taskId: string
  taskName: string
  taskType: string
  /** The number of this run. The first run of a task has the number 1. */
  count: number
  taskStartTime: string
  /**
   * When the task ended. Empty while the task is running, and also if the engine was stopped before the end
   * of the task.
   */
  taskEndTime: string
  taskExecuteStatus: 'executing' | 'success' | 'start_error' | 'exe_error' | 'cancel'
}
