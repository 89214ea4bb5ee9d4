/** A run of a task that is waiting in the queue. */
export interface WaitingRun {
  taskId: string
  enqueueTime: string
}

export interface TaskQueueConfig {
  max_length: number
  /** How long a run may wait in the queue. 0 means that there is no limit. */
  max_wait_minutes: number
  /** Whether a task is refused if it is already running or waiting. */
  deduplicate: boolean
}
