/** The client displays this text as the origin of a robot that the user has created. */
export const LOCAL_SOURCE = '本地'

/** Where a robot comes from if the user hasn't created it, but got it from a market. */
export interface RobotOrigin {
  appId: string
  /** Id of the publisher's robot, of which this robot is a copy. */
  robotId: string
  sourceName: '官方市场' | '企业市场' | '部署'
  /**
   * The lists in which the client displays the robot: `design` is the list of robots to edit, `execute` the
   * list of published robots.
   */
  lists: ('design' | 'execute')[]
  isEditable: boolean
}

export interface Robot {
  workspaceId: string
  name: string
  createTime: string
  updateTime: string
  /** Number of the published version that is run outside of the editor, or 0 if there is none. */
  enabledVersion: number
  origin?: RobotOrigin
}
