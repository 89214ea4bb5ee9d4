/** Where a run was started: in the editor, in the designer's list, in the executor, or by a task. */
export type RunMode = 'EDIT_PAGE' | 'PROJECT_LIST' | 'EXECUTOR' | 'CRONTAB'

/** The stored result of a robot's run. */
export interface RobotRecord {
  workspaceId: string
  /** Id of the task record if a task has started this run, otherwise empty. */
  taskRecordId: string
  mode: RunMode
  robotId: string
  robotName: string
  robotVersion: string
  startTime: string
  endTime: string
  /** Duration of the run in seconds. */
  executeTime: number
  result: 'robotExecute' | 'robotSuccess' | 'robotFail' | 'robotCancel'
  /** Path of the file with the data table after the run. Empty if the table was empty. */
  dataTablePath: string
  /**
   * Path of the screen recording. The sandbox can't record the screen, so only the sample record has a video.
   */
  videoLocalPath?: string
}
