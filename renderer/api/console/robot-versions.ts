import { get, resolveToList, post } from '../request'

/** The description that a user enters when publishing a version of a robot. */
export interface VersionDescription {
  version: number
  name: string
  icon: string
  color: string
  introduction: string
  /** Explains to users how to use the robot, as HTML. */
  useDescription: string
  updateLog: string
  fileId: string
  fileName: string
  videoId: string
  videoName: string
}

export interface DesignVersionRecord {
  robotId: string
  /** The number of the published version. The entry for the unpublished draft has the number 0. */
  versionNum: number
  online: 'enable' | 'disable'
  updateTime?: string
  updateLog?: string
}

type Version = { robotId: string; version: number }

/**
 * Resolves to the description of the newest version, as a proposal for the next one. `version` is the number
 * that the next version will have.
 */
export const getLatestVersionInfo = async (robotId: string) =>
  (await post<Partial<VersionDescription> | null>('/api/robot/robot-version/latest-info', { robotId })) ?? {}
/** Resolves to true if another robot already has this name. */
export const checkRobotSameName = (robot: { robotId: string; name: string }) =>
  post<boolean>('/api/robot/robot-version/same-name', robot)
/**
 * Publishes a version of a robot. If the robot is shared in a team market and was updated there, too, the
 * result is "market".
 */
export const publishRobotVersion = (version: Version & VersionDescription & { enableLastVersion: boolean }) =>
  post<string | null>('/api/robot/robot-version/publish', version)
export const robotVersionList4Design = (robot: { robotId: string }) =>
  resolveToList(get<DesignVersionRecord[] | null>('/api/robot/robot-version/list4Design', robot))
export const robotVersionRecover = (version: Version) =>
  post('/api/robot/robot-version/recover-version', version)
export const robotVersionEnable = (version: Version) =>
  post('/api/robot/robot-version/enable-version', version)
