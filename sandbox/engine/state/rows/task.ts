/** A robot in a task, with the parameter values for its runs. */
export interface TaskRobot {
  robotId: string
  robotName: string
  robotVersion: string
  haveParam: boolean
  paramJson: string
}

/** A list of robots, and the trigger that starts them. */
export interface Task {
  workspaceId: string
  name: string
  robots: TaskRobot[]
  taskType: string
  /** The encrypted settings of the trigger. They may contain the password of a mailbox. */
  sealedJson: string
  exceptional: string
  /** How often a failed robot is started again. Only used if `exceptional` begins with "retry". */
  retryNum: number
  enable: 0 | 1
  /** The time limit for a run in minutes. 0 means that there is no limit. */
  timeout: number
  queueEnable: 0 | 1
  createTime: string
}
