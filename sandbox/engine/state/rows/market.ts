import type { Bilingual } from '../../base/language'

export const MARKET_ROLES = ['owner', 'admin', 'author', 'acquirer'] as const

export type MarketRole = (typeof MARKET_ROLES)[number]

export interface Market {
  name: string
  description: string
  creatorId: string
  createTime: string
  /** Whether a version has to pass an audit before the market lists it. */
  auditsReleases: boolean
}

export interface MarketMember {
  marketId: string
  accountId: string
  role: MarketRole
  createTime: string
}

export type SecurityLevel = 'green' | 'yellow' | 'red'

/** A robot that is listed in a market. Its versions are stored separately, with the robot. */
export interface MarketApp {
  marketId: string
  robotId: string
  publisherId: string
  category: string
  isEditable: boolean
  createTime: string
  checkNum: number
  downloadNum: number
  /**
   * The version that has passed the audit. If this is missing, the market offers the enabled version of the
   * robot.
   */
  audit?: { version: number; securityLevel: SecurityLevel }
}

/** A user's request to publish an app (`release`) or to obtain a restricted app (`use`). */
export interface MarketApplication {
  accountId: string
  robotId: string
  robotName: string
  applicationType: 'release' | 'use'
  status: 'pending' | 'rejected' | 'approved' | 'canceled'
  submitAuditTime: string
  /** Id of the app that the user wants to obtain. */
  appId?: string
  securityLevel?: SecurityLevel
  auditOpinion?: string
  /**
   * Whether the user has removed the request from their list. If it was approved, the approval remains valid.
   */
  isHidden?: boolean
}

/** The invitation link of the market with the same id. Each market has only one at a time. */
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
  /** Only for invitations: the role that the user is offered in the market. */
  offeredRole?: MarketRole
}
