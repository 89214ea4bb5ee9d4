import type { Paged } from '@/foundation/transport/envelope'
import {
  resolveToPage,
  resolveToList,
  post,
  postWithQuery,
  hasServerChangedData,
  type PageQuery,
} from '../request'
import type { AppKey } from './market'

export type MarketRole = 'owner' | 'admin' | 'author' | 'acquirer'

export interface MarketTexts {
  marketName: string
  marketDescribe: string
}

export interface TeamMarket extends MarketTexts {
  marketId: string
  /** The name of the user who has created the team market. */
  userName: string
  createTime: string
  /** The role that the signed-in user has in this team market. */
  userType: MarketRole
  marketType: string
}

export interface Person {
  /** The id of the user account with this name and phone number. */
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

const postChange = (path: string, body: object) => hasServerChangedData(post(path, body))
const findPeople = (path: string, query: object) => resolveToList(post<Person[] | null>(path, query))

export const getTeamMarketList = () =>
  resolveToList(post<TeamMarket[] | null>('/api/robot/market-team/get-list'))
export const addTeamMarket = (market: MarketTexts) => post('/api/robot/market-team/add', market)
export const getTeamMarketInfo = (market: Market) =>
  postWithQuery<Omit<TeamMarket, 'marketId'>>('/api/robot/market-team/info', market)
export const editTeamMarket = (market: Market & MarketTexts) =>
  postChange('/api/robot/market-team/edit', market)
/**
 * Ends the user's membership in a team market. If the user is the owner, `newOwner` is the phone number of
 * the member who becomes the new owner. Otherwise, `newOwner` is empty.
 */
export const leaveTeamMarket = (leave: Market & { newOwner: string }) =>
  postChange('/api/robot/market-team/leave', leave)
export const dissolveTeamMarket = (market: Market & { marketName: string }) =>
  postChange('/api/robot/market-team/dissolve', market)

export const getMarketUserList = (query: MemberQuery) =>
  resolveToPage(post<Paged<MarketMember> | null>('/api/robot/market-user/list', query))
export const setMarketUserRole = (member: Member & { userType: MarketRole }) =>
  postChange('/api/robot/market-user/role', member)
export const deleteMarketUser = (member: Member) => postChange('/api/robot/market-user/delete', member)
export const searchUserForInvite = (query: Market & { keyword: string }) =>
  findPeople('/api/robot/market-user/get/user', query)
export const searchMemberForTransfer = (query: Market & { phone: string }) =>
  findPeople('/api/robot/market-user/leave/user', query)
export const getUndeployedUserList = (query: AppKey & { phone: string }) =>
  findPeople('/api/robot/market-user/undeploy-user', query)
export const inviteMarketUser = (invitation: Market & { userInfoList: MarketInvitee[] }) =>
  postChange('/api/robot/market-user/invite', invitation)
export const generateInviteLink = (link: LinkRequest) =>
  post<MarketInviteLink>('/api/robot/market-invite/generate-invite-link', link)
export const resetInviteLink = (link: LinkRequest) =>
  post<MarketInviteLink>('/api/robot/market-invite/reset-invite-link', link)
