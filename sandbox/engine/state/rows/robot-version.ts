import type { RobotSnapshot } from './robot-snapshot'

/**
 * The empty fields of the form in which a publisher describes a version. `fileId` and `videoId` are ids of
 * uploaded files.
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
 * A published version of a robot. It contains a copy of the draft, so later changes to the draft don't affect
 * it.
 */
export interface RobotVersion {
  robotId: string
  /** The number of the version. The first version has the number 1. */
  version: number
  createTime: string
  description: VersionDescription
  snapshot: RobotSnapshot
}
