/** The source of a robot without an origin. */
export const LOCAL_SOURCE = '本地'

/** Where a robot comes from that its user has not made. */
export interface RobotOrigin {
  appId: string
  /** The publisher's robot, which may lie in another workspace. */
  robotId: string
  sourceName: '官方市场' | '企业市场' | '部署'
  /** The lists that it was obtained for. */
  lists: ('design' | 'execute')[]
  isEditable: boolean
}

export interface Robot {
  workspaceId: string
  name: string
  createTime: string
  updateTime: string
  /** The one that the executor and tasks run; 0 for none. */
  enabledVersion: number
  origin?: RobotOrigin
}
