import type { Paged } from '@/foundation/transport/envelope'
import { orEmptyPage, orNoRows, post, postQuery, wasDone, type PageQuery } from '../request'
import type { AppKey } from './market'

export type MarketRole = 'owner' | 'admin' | 'author' | 'acquirer'

export interface MarketTexts {
  marketName: string
  marketDescribe: string
}

export interface TeamMarket extends MarketTexts {
  marketId: string
  /** Its creator. */
  userName: string
  createTime: string
  /** The user's own role. */
  userType: MarketRole
  marketType: string
}

export interface Person {
  /** The user id. */
  creatorId: string
  realName: string
  phone: string
}

export interface MarketInvitee extends Person {
  userType: MarketRole
}

export interface MarketMember extends MarketInvitee {
  userName: string
  email?: string
  createTime: string
}

export type ExpireType = '4H' | '24H' | '7D' | '30D'

interface MarketInviteLink {
  inviteKey: string
  expireTime: string
  expireType?: ExpireType
}

type Market = { marketId: string }
type Member = Market & { creatorId: string }
type LinkRequest = Market & { expireType: ExpireType }
export type MemberQuery = Market & Partial<PageQuery> & { userName?: string; realName?: string }

const isDone = (path: string, body: object) => wasDone(post(path, body))
const people = (path: string, query: object) => orNoRows(post<Person[] | null>(path, query))

export const getTeamMarketList = () => orNoRows(post<TeamMarket[] | null>('/api/robot/market-team/get-list'))
export const addTeamMarket = (market: MarketTexts) => post('/api/robot/market-team/add', market)
export const getTeamMarketInfo = (market: Market) =>
  postQuery<Omit<TeamMarket, 'marketId'>>('/api/robot/market-team/info', market)
export const editTeamMarket = (market: Market & MarketTexts) => isDone('/api/robot/market-team/edit', market)
/** `newOwner` is the phone number of the member who takes over; empty unless the owner leaves. */
export const leaveTeamMarket = (leave: Market & { newOwner: string }) =>
  isDone('/api/robot/market-team/leave', leave)
export const dissolveTeamMarket = (market: Market & { marketName: string }) =>
  isDone('/api/robot/market-team/dissolve', market)

export const getMarketUserList = (query: MemberQuery) =>
  orEmptyPage(post<Paged<MarketMember> | null>('/api/robot/market-user/list', query))
export const setMarketUserRole = (member: Member & { userType: MarketRole }) =>
  isDone('/api/robot/market-user/role', member)
export const deleteMarketUser = (member: Member) => isDone('/api/robot/market-user/delete', member)
export const searchUserForInvite = (query: Market & { keyword: string }) =>
  people('/api/robot/market-user/get/user', query)
export const searchMemberForTransfer = (query: Market & { phone: string }) =>
  people('/api/robot/market-user/leave/user', query)
export const getUndeployedUserList = (query: AppKey & { phone: string }) =>
  people('/api/robot/market-user/undeploy-user', query)
export const inviteMarketUser = (invitation: Market & { userInfoList: MarketInvitee[] }) =>
  isDone('/api/robot/market-user/invite', invitation)
export const generateInviteLink = (link: LinkRequest) =>
  post<MarketInviteLink>('/api/robot/market-invite/generate-invite-link', link)
export const resetInviteLink = (link: LinkRequest) =>
  post<MarketInviteLink>('/api/robot/market-invite/reset-invite-link', link)
