import type { RobotSnapshot } from './robot-snapshot'

/** What a publisher tells about a version. Attachment and video are uploads. */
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

/** A copy of the draft that later edits don't touch. */
export interface RobotVersion {
  robotId: string
  /** Counted from 1. */
  version: number
  createTime: string
  description: VersionDescription
  snapshot: RobotSnapshot
}
