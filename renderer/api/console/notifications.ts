import type { Paged } from '@/foundation/transport/envelope'
import { get, resolveToPage, post, quiet, hasServerChangedData, type PageQuery } from '../request'

export const MessageState = { unread: 1, read: 2, joined: 3, refused: 4 } as const

/**
 * The `messageType` of messages about a change in a team market. Messages of all other types are invitations
 * to join a team market.
 */
export const MARKET_UPDATE = 'teamMarketUpdate'

export interface MarketNotification {
  id: string
  /** The text of the message. Names, such as the name of the team market, are in square brackets. */
  messageInfo?: string
  messageType: string
  marketId: string
  createTime: string
  /** What the user has done with the message: one of the values of `MessageState`. */
  operateResult: number
}

type NotifyPage = Paged<MarketNotification> & { pages: number }

export const getNotifyList = async (page: PageQuery): Promise<NotifyPage> => ({
  pages: 0,
  ...(await resolveToPage(post<NotifyPage | null>('/api/robot/notify/notify-List', page))),
})
export const hasNotify = async () => (await get<string>('/api/robot/notify/hasNotify', null, quiet)) === '1'
export const setSelectedNotifyRead = (notifyId: string) =>
  hasServerChangedData(get('/api/robot/notify/set-selected-notify-read', { notifyId }))
export const setAllNotifyRead = () => hasServerChangedData(get('/api/robot/notify/set-all-notify-read'))
export const acceptJoinTeam = (notifyId: string) =>
  hasServerChangedData(get('/api/robot/notify/accept-join-team', { notifyId }))
export const rejectJoinTeam = (notifyId: string) =>
  hasServerChangedData(get('/api/robot/notify/reject-join-team', { notifyId }))
