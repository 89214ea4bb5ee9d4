import { get, resolveToList, post } from '../request'

export interface DetailVersionRecord {
  versionNum: number
  createTime: string
  /** 1 if this is the enabled version, which is used when the user runs the robot. Otherwise 0. */
  online: number
}

interface RobotDetail {
  fileName?: string
  /**
   * The address of a file that is attached to the robot's description: a complete URL, or a path on the
   * engine's local server.
   */
  filePath?: string
  videoPath?: string
  introduction?: string
  /** Explains to users how to use the robot, as HTML. */
  useDescription?: string
  creatorName?: string
  createTime?: string
  sourceName?: string
}

export interface ExecuteRobotDetailInfo extends RobotDetail {
  robotName?: string
  versionNum?: number
  versionInfoList?: DetailVersionRecord[]
}

interface DesignRobotDetailInfo extends RobotDetail {
  name?: string
  version?: number
  versionList?: DetailVersionRecord[]
}

interface MarketRobotDetail {
  myRobotDetailVo: DesignRobotDetailInfo | null
  sourceName: string
  versionInfoList: DetailVersionRecord[]
}

export interface RecordOverviewCard {
  id: string
  /**
   * The runs that are counted on this card of the details page: all runs (`executeTotal`), or only those with
   * one of the results (`executeSuccess`, `executeFail` or `executeAbort`).
   */
  field: string
  text?: string
  num: number
  percent?: string
  icon?: string
}

export const getExecuteRobotDetail = (robotId: string) =>
  get<ExecuteRobotDetailInfo>('/api/robot/robot-execute/robot-detail', { robotId })
export const getMyRobotDetail = (robotId: string) =>
  get<DesignRobotDetailInfo>('/api/robot/robot-design/my-robot-detail', { robotId })

export async function getMarketRobotDetail(robotId: string): Promise<DesignRobotDetailInfo> {
  const detail = await get<MarketRobotDetail>('/api/robot/robot-design/market-robot-detail', { robotId })
  return { ...detail.myRobotDetailVo, sourceName: detail.sourceName, versionList: detail.versionInfoList }
}

/**
 * Resolves to the number of runs of a robot, in total and for each result. Only runs until the end of the day
 * `deadline` are counted.
 */
export const getRobotRecordOverview = (query: { robotId: string; version?: number; deadline: string }) =>
  resolveToList(post<RecordOverviewCard[] | null>('/api/robot/robot-record/detail/overview', query))
