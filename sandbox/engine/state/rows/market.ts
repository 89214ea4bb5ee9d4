import type { Bilingual } from '../../base/language'

export const MARKET_ROLES = ['owner', 'admin', 'author', 'acquirer'] as const

export type MarketRole = (typeof MARKET_ROLES)[number]

export interface Market {
  name: string
  description: string
  creatorId: string
  createTime: string
  /** Only versions that have passed an audit are listed. */
  auditsReleases: boolean
}

export interface MarketMember {
  marketId: string
  accountId: string
  role: MarketRole
  createTime: string
}

export type SecurityLevel = 'green' | 'yellow' | 'red'

/** A robot as one market lists it; the versions stay with the robot. */
export interface MarketApp {
  marketId: string
  robotId: string
  publisherId: string
  category: string
  isEditable: boolean
  createTime: string
  checkNum: number
  downloadNum: number
  /** What an audit has let through. Without one, the market follows the robot. */
  audit?: { version: number; securityLevel: SecurityLevel }
}

export interface MarketApplication {
  accountId: string
  robotId: string
  robotName: string
  applicationType: 'release' | 'use'
  status: 'pending' | 'rejected' | 'approved' | 'canceled'
  submitAuditTime: string
  /** The app whose use is applied for. */
  appId?: string
  securityLevel?: SecurityLevel
  auditOpinion?: string
  /** Deleted from its user's list; what it has granted stays. */
  isHidden?: boolean
}

/** Under the id of its market, which has one at a time. */
export interface InviteLink {
  inviteKey: string
  inviterId: string
  expireType: string
  expireTime: string
}

export const NoticeState = { unread: 1, read: 2, joined: 3, refused: 4 }

export interface Notice {
  accountId: string
  marketId: string
  text: Bilingual
  createTime: string
  operateResult: number
  /** Makes it an invitation. */
  offeredRole?: MarketRole
}
