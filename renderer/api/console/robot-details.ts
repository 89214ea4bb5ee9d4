import { get, orEmptyList, post } from '../request'

export interface DetailVersionRecord {
  versionNum: number
  createTime: string
  /** 1 if this is the version that the user has, otherwise 0. */
  online: number
}

interface RobotDetail {
  fileName?: string
  /** The address of the attached file: either a complete address, or a path on the local service. */
  filePath?: string
  videoPath?: string
  introduction?: string
  /** The instructions for the robot, as HTML. */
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
  /** Which number the card shows: `executeTotal`, `executeSuccess`, `executeFail` or `executeAbort`. */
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

/** Counts the runs of a robot and their results, up to the end of the day `deadline`. */
export const getRobotRecordOverview = (query: { robotId: string; version?: number; deadline: string }) =>
  orEmptyList(post<RecordOverviewCard[] | null>('/api/robot/robot-record/detail/overview', query))
