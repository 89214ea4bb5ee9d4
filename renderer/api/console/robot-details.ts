import { get, orNoRows, post } from '../request'

export interface DetailVersionRecord {
  versionNum: number
  createTime: string
  /** 1 for the version that the user has. */
  online: number
}

interface RobotDetail {
  fileName?: string
  /** Absolute, or relative to the service. */
  filePath?: string
  videoPath?: string
  introduction?: string
  /** HTML. */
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
  /** `executeTotal`, `executeSuccess`, `executeFail` or `executeAbort`. */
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

/** Counts the runs up to the end of the day `deadline`. */
export const getRobotRecordOverview = (query: { robotId: string; version?: number; deadline: string }) =>
  orNoRows(post<RecordOverviewCard[] | null>('/api/robot/robot-record/detail/overview', query))
