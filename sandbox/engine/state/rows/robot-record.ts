/** What the run of one of its robots leaves behind. */
export interface RobotRecord {
  taskRecordId: string
  robotId: string
  robotName: string
  robotVersion: string
  startTime: string
  endTime: string
  /** In seconds. */
  executeTime: number
  result: 'robotExecute' | 'robotSuccess' | 'robotFail' | 'robotCancel'
}
