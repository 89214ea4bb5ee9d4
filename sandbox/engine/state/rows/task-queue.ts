/**
 * A task that was started while another robot was running. It waits in the queue until that robot has ended.
 */
export interface WaitingRun {
  taskId: string
  enqueueTime: string
}

export interface TaskQueueConfig {
  max_length: number
  /** How long a task may wait in the queue. 0 means that there is no limit. */
  max_wait_minutes: number
  /** If true, a task isn't added to the queue while the same task is already running or waiting. */
  deduplicate: boolean
}
