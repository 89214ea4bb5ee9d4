/** One of the robots that a task runs, with the values of its parameters. */
export interface TaskRobot {
  robotId: string
  robotName: string
  robotVersion: string
  haveParam: boolean
  paramJson: string
}

/**
 * A list of robots that are run one after the other, and the trigger that starts them, such as a schedule.
 */
export interface Task {
  workspaceId: string
  name: string
  robots: TaskRobot[]
  taskType: string
  /**
   * The encrypted settings of the trigger that starts the task. They may contain the password of a mailbox.
   */
  sealedJson: string
  exceptional: string
  /** How often a failed robot is started again. Only used if `exceptional` begins with "retry". */
  retryNum: number
  enable: 0 | 1
  /** The time limit for each run of the task, in minutes. 0 means that there is no limit. */
  timeout: number
  queueEnable: 0 | 1
  createTime: string
}
