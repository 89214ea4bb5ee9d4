/** A robot of a task, with the parameters that it gets there. */
export interface TaskRobot {
  robotId: string
  robotName: string
  robotVersion: string
  haveParam: boolean
  paramJson: string
}

/** A task that runs robots when its trigger fires. */
export interface Task {
  workspaceId: string
  name: string
  robots: TaskRobot[]
  taskType: string
  /** The trigger's settings as JSON text. That of a mail trigger holds the code that opens the mailbox. */
  sealedJson: string
  exceptional: string
  /** How often a failed robot is tried again, where `exceptional` asks for that. */
  retryNum: number
  enable: 0 | 1
  /** Minutes; 0 for no limit. */
  timeout: number
  queueEnable: 0 | 1
  createTime: string
}
