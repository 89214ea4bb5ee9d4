/** Name of the source that pages show for a robot that the user has created. */
export const LOCAL_SOURCE = '本地'

/** Where a robot comes from if the user hasn't created it. */
export interface RobotOrigin {
  appId: string
  /** Id of the publisher's robot, which may belong to another workspace. */
  robotId: string
  sourceName: '官方市场' | '企业市场' | '部署'
  /** The lists in which the robot is shown: the designer's, the executor's, or both. */
  lists: ('design' | 'execute')[]
  isEditable: boolean
}

export interface Robot {
  workspaceId: string
  name: string
  createTime: string
  updateTime: string
  /** Number of the version that the executor and tasks run, or 0 if there is none. */
  enabledVersion: number
  origin?: RobotOrigin
}
