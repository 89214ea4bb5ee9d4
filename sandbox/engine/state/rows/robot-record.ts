/**
 * Where a robot was started: in the editor, in the list of robots to edit, in the list of published robots,
 * or by a scheduled task.
 */
export type RunMode = 'EDIT_PAGE' | 'PROJECT_LIST' | 'EXECUTOR' | 'CRONTAB'

/** The run record of a robot: when the robot ran, and with which result. */
export interface RobotRecord {
  workspaceId: string
  /** Id of the task's own run record, if a task has started the robot. Otherwise empty. */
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
  /**
   * Path of a file with the content of the robot's data table at the end of the run. Empty if the table was
   * empty.
   */
  dataTablePath: string
  /**
   * Path of a video that shows the screen during the run. The sandbox can't record such videos, so only the
   * sample run record has one.
   */
  videoLocalPath?: string
}
