import { get, orNoRows, post } from '../request'

/** What a publisher tells about a version. */
export interface VersionDescription {
  version: number
  name: string
  icon: string
  color: string
  introduction: string
  /** HTML. */
  useDescription: string
  updateLog: string
  fileId: string
  fileName: string
  videoId: string
  videoName: string
}

export interface DesignVersionRecord {
  robotId: string
  /** 0 is the draft. */
  versionNum: number
  online: 'enable' | 'disable'
  updateTime?: string
  updateLog?: string
}

type Version = { robotId: string; version: number }

/** The newest version's description, under the number that the next one gets. */
export const getLatestVersionInfo = async (robotId: string) =>
  (await post<Partial<VersionDescription> | null>('/api/robot/robot-version/latest-info', { robotId })) ?? {}
/** True when another robot bears the name. */
export const checkRobotSameName = (robot: { robotId: string; name: string }) =>
  post<boolean>('/api/robot/robot-version/same-name', robot)
/** Answers "market" when the robot's copy in a market has been updated as well. */
export const publishRobotVersion = (version: Version & VersionDescription & { enableLastVersion: boolean }) =>
  post<string | null>('/api/robot/robot-version/publish', version)
export const robotVersionList4Design = (robot: { robotId: string }) =>
  orNoRows(get<DesignVersionRecord[] | null>('/api/robot/robot-version/list4Design', robot))
export const robotVersionRecover = (version: Version) =>
  post('/api/robot/robot-version/recover-version', version)
export const robotVersionEnable = (version: Version) =>
  post('/api/robot/robot-version/enable-version', version)
