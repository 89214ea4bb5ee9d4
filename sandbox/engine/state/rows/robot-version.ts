import type { RobotSnapshot } from './robot-snapshot'

/**
 * An empty description of a version. The user can fill in these fields before publishing a robot. `fileId`
 * and `videoId` are ids of uploaded files.
 */
export const NO_DESCRIPTION = {
  icon: '',
  color: '',
  introduction: '',
  useDescription: '',
  updateLog: '',
  fileId: '',
  fileName: '',
  videoId: '',
  videoName: '',
}

export type VersionDescription = typeof NO_DESCRIPTION

/**
 * A published version of a robot. It contains a copy of the robot's content, so later changes in the editor
 * don't affect this version.
 */
export interface RobotVersion {
  robotId: string
  /** The number of the version. The first version has the number 1. */
  version: number
  createTime: string
  description: VersionDescription
  snapshot: RobotSnapshot
}
