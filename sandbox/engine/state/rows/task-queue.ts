/** A run of a task that waits for its turn. */
export interface WaitingRun {
  taskId: string
  enqueueTime: string
}

export interface TaskQueueConfig {
  max_length: number
  /** 0 for no limit. */
  max_wait_minutes: number
  /** A task that runs or waits already is not queued once more. */
  deduplicate: boolean
}
