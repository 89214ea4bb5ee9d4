/** What a run of a task leaves behind. */
export interface TaskRecord {
  workspaceId: string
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
