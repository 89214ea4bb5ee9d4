import type { Paged } from '@/foundation/transport/envelope'
import { get, resolveToPage, resolveToList, post, quiet, type PageQuery } from '../request'
import type { UpdateCheck, UpdateQuery } from './robots'

export type SecurityLevel = 'green' | 'yellow' | 'red'
export type ObtainDirection = 'design' | 'execute'

export interface AppKey {
  marketId: string
  appId: string
}

interface AppSummary {
  appName: string
  /**
   * The icon and the colour of the shared robot in one string. If this field is missing, use `iconUrl`. If
   * that is missing, too, use `icon` and `color`.
   */
  url?: string
  iconUrl?: string
  icon?: string
  color?: string
  /** How many times users have opened the details of this robot in the team market. */
  checkNum: number
  downloadNum: number
}

export interface MarketApp extends AppKey, AppSummary {
  appIntro?: string
  securityLevel?: SecurityLevel | ''
  /** 1 if the user already has a copy of this shared robot. */
  obtainStatus: number
  /** 1 if the team market offers a newer version than the user's copy of the robot. */
  updateStatus: number
  /**
   * Whether the user may give other users a copy of the shared robot, update their copies, and remove the
   * robot from the team market.
   */
  allowOperate: boolean
  expiryDateStr?: string
}

export interface MarketCategory {
  id: string | number
  name: string
}

export interface AppVersionInfo {
  versionNum: number
  createTime: string
  updateLog?: string
  /** 1 if this is the version that the team market offers, otherwise 0. */
  online: number
}

export interface MarketAppDetail extends AppSummary {
  category: MarketCategory['id']
  creatorName: string
  introduction?: string
  /**
   * Explains how to use the robot, as HTML. Another user has written this HTML, so it may contain harmful
   * code.
   */
  useDescription?: string
  videoPath?: string
  fileName?: string
  filePath?: string
  versionInfoList?: AppVersionInfo[]
}

export interface MarketAppVersion {
  version: number
  createTime: string
  updateLog?: string
}

export interface DeployedAccount {
  id: string
  creatorId: string | number
  name: string
  createTime: string
  appVersion: number
  isCreator: boolean
}

export interface MarketAppQuery extends Partial<PageQuery> {
  marketId: string
  appName: string
  creatorId?: string
  category?: MarketCategory['id']
  sortKey: 'createTime' | 'downloadNum' | 'checkNum'
}

export interface ObtainRequest extends AppKey {
  appName: string
  version?: number
  obtainDirection: ObtainDirection[]
}

export interface ShareRequest {
  robotId: string
  appName: string
  category?: MarketCategory['id']
  marketIdList: string[]
  /** 1 if other users may open their copies of the robot in the editor, otherwise 0. */
  editFlag: 0 | 1
}

export type ApplicationStatus = 'pending' | 'rejected' | 'approved' | 'canceled'
export type ApplicationType = 'release' | 'use'

export interface ApplicationRecord {
  id: string
  robotId: string
  robotName: string
  applicationType: ApplicationType
  status: ApplicationStatus
  securityLevel?: SecurityLevel
  submitAuditTime: string
  auditOpinion?: string
}

export interface ApplicationQuery extends Partial<PageQuery> {
  robotName: string
  applicationType?: ApplicationType | ''
  status?: ApplicationStatus | ''
}

/** Whether a version of a robot must be audited. Any truthy value means yes. */
export type AuditDemand = object | string | number | boolean | null

type Version = { robotId: string; version: number }

/**
 * Resolves to whether a request has succeeded. A successful response may contain no data at all, so only the
 * value `false` counts as a failure.
 */
const isNotFalse = async (response: Promise<unknown>) => (await response) !== false

export const getMarketAppList = (query: MarketAppQuery) =>
  resolveToPage(post<Paged<MarketApp> | null>('/api/robot/market-resource/get-all-app-list', query))
export const getMarketAppDetail = (app: AppKey) =>
  get<MarketAppDetail>('/api/robot/market-resource/app-detail', app)
export const deleteMarketApp = (app: AppKey) => isNotFalse(get('/api/robot/market-resource/delete-app', app))
export const obtainMarketApp = (obtaining: ObtainRequest) =>
  isNotFalse(post('/api/robot/market-resource/obtain', obtaining, quiet))
export const marketResourceShare = (sharing: ShareRequest) =>
  post('/api/robot/market-resource/share', sharing)
export const checkMarketAppUpdate = (query: UpdateQuery) =>
  resolveToList(post<UpdateCheck[] | null>('/api/robot/market-resource/app-update-check', query))
export const getClassificationList = () =>
  resolveToList(get<MarketCategory[] | null>('/api/robot/classification/list'))

export const getDeployedUserList = (query: AppKey & { realName: string }) =>
  resolveToPage(post<Paged<DeployedAccount> | null>('/api/robot/market-resource/deployed-user', query))
export const deployMarketApp = (deployment: AppKey & { appName: string; userIdList: string[] }) =>
  isNotFalse(post('/api/robot/market-resource/deploy', deployment))
export const getMarketAppVersionList = (app: AppKey) =>
  resolveToList(post<MarketAppVersion[] | null>('/api/robot/market-resource/update/version-list', app))
export const pushMarketAppVersion = (
  push: AppKey & { userIdList: DeployedAccount['creatorId'][]; appVersion: number },
) => isNotFalse(post('/api/robot/market-resource/update/push', push))

/** Resolves to 0 if the user must ask for permission before using the shared robot. */
export const checkUsePermission = (app: AppKey) =>
  post<number | null>('/api/robot/application/use-permission-check', app, quiet)
export const submitUseApplication = (app: AppKey) =>
  post('/api/robot/application/submit-use-application', app, quiet)
export const preReleaseCheck = (version: Version) =>
  post<AuditDemand>('/api/robot/application/pre-release-check', version)
export const submitReleaseApplication = (application: ShareRequest & { robotVersion: number }) =>
  post('/api/robot/application/submit-release-application', application)
export const preSubmitAfterPublishCheck = (version: Version) =>
  post<AuditDemand>('/api/robot/application/pre-submit-after-publish-check', version)
/** Asks for an audit of a published version. Resolves to a message that is shown to the user, or to null. */
export const submitAfterPublish = (application: { robotId: string; robotVersion: number; name: string }) =>
  post<string | null>('/api/robot/application/submit-after-publish', application)
export const getMyApplicationList = (query: ApplicationQuery) =>
  resolveToPage(
    post<Paged<ApplicationRecord> | null>('/api/robot/application/my-application-page-list', query),
  )
export const cancelMyApplication = (id: string) =>
  isNotFalse(post('/api/robot/application/my-application-cancel', { id }))
export const deleteMyApplication = (id: string) =>
  isNotFalse(post('/api/robot/application/my-application-delete', { id }))
