import { get, orEmptyList, post } from '../request'

/** The description that a user enters when publishing a version of a robot. */
export interface VersionDescription {
  version: number
  name: string
  icon: string
  color: string
  introduction: string
  /** The instructions for the robot, as HTML. */
  useDescription: string
  updateLog: string
  fileId: string
  fileName: string
  videoId: string
  videoName: string
}

export interface DesignVersionRecord {
  robotId: string
  /** The number of the version; 0 is the unpublished draft. */
  versionNum: number
  online: 'enable' | 'disable'
  updateTime?: string
  updateLog?: string
}

type Version = { robotId: string; version: number }

/**
 * Resolves to the description of the newest version. `version` is already the number for the next version to
 * publish.
 */
export const getLatestVersionInfo = async (robotId: string) =>
  (await post<Partial<VersionDescription> | null>('/api/robot/robot-version/latest-info', { robotId })) ?? {}
/** Resolves to true if another robot already has this name. */
export const checkRobotSameName = (robot: { robotId: string; name: string }) =>
  post<boolean>('/api/robot/robot-version/same-name', robot)
/** Publishes a version. Resolves to "market" if the app of this robot in a market was updated, too. */
export const publishRobotVersion = (version: Version & VersionDescription & { enableLastVersion: boolean }) =>
  post<string | null>('/api/robot/robot-version/publish', version)
export const robotVersionList4Design = (robot: { robotId: string }) =>
  orEmptyList(get<DesignVersionRecord[] | null>('/api/robot/robot-version/list4Design', robot))
export const robotVersionRecover = (version: Version) =>
  post('/api/robot/robot-version/recover-version', version)
export const robotVersionEnable = (version: Version) =>
  post('/api/robot/robot-version/enable-version', version)
