import type { Bilingual } from '../../base/language'

export const MARKET_ROLES = ['owner', 'admin', 'author', 'acquirer'] as const

export type MarketRole = (typeof MARKET_ROLES)[number]

export interface Market {
  name: string
  description: string
  creatorId: string
  createTime: string
  /** Whether an auditor has to approve a robot before the market offers it. */
  auditsReleases: boolean
}

export interface MarketMember {
  marketId: string
  accountId: string
  role: MarketRole
  createTime: string
}

export type SecurityLevel = 'green' | 'yellow' | 'red'

/** A robot that is shared in a team market. Its flows and versions aren't stored here, but with the robot. */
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
   * The version of the robot that an auditor has approved. Without an audit, the market offers the version
   * that the publisher has enabled.
   */
  audit?: { version: number; securityLevel: SecurityLevel }
}

/**
 * A user's request for permission to publish a robot in a team market (`release`), or to get a restricted
 * robot from there (`use`).
 */
export interface MarketApplication {
  accountId: string
  robotId: string
  robotName: string
  applicationType: 'release' | 'use'
  status: 'pending' | 'rejected' | 'approved' | 'canceled'
  submitAuditTime: string
  /** Only for the type `use`: id of the shared robot that the user wants to get. */
  appId?: string
  securityLevel?: SecurityLevel
  auditOpinion?: string
  /**
   * Whether the user has deleted the request from the list of requests. An approved request is only hidden
   * there, because the permission remains valid.
   */
  isHidden?: boolean
}

/**
 * The link with which users can join a team market. It's stored under the id of the market, so each market
 * has only one link at a time.
 */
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
  /** Only for invitations to a team market: the role that the user will have there. */
  offeredRole?: MarketRole
}
