/** Where a run was started: in the editor, the designer's list, the executor's list, or by a task. */
export type RunMode = 'EDIT_PAGE' | 'PROJECT_LIST' | 'EXECUTOR' | 'CRONTAB'

/** What the run of a robot leaves behind. */
export interface RobotRecord {
  workspaceId: string
  /** Empty unless a task has started it. */
  taskRecordId: string
  mode: RunMode
  robotId: string
  robotName: string
  robotVersion: string
  startTime: string
  endTime: string
  /** In seconds. */
  executeTime: number
  result: 'robotExecute' | 'robotSuccess' | 'robotFail' | 'robotCancel'
  /** Empty when its data table was. */
  dataTablePath: string
  /** No screen is recorded here: only the sample has one. */
  videoLocalPath?: string
}
