import { Failure } from '../base/failure'
import { t } from '../base/language'
import type { Row } from '../base/table'
import { currentTime } from '../base/time'
import {
  MARKET_ROLES,
  NoticeState,
  type Market,
  type MarketMember,
  type MarketRole,
  type Notice,
} from './rows/market'
import type { State } from './state'

export const OWNER_ROLES: readonly MarketRole[] = ['owner']
export const MANAGER_ROLES: readonly MarketRole[] = ['owner', 'admin']
export const PUBLISHER_ROLES: readonly MarketRole[] = ['owner', 'admin', 'author']

export const createNotAllowedError = (): Failure =>
  new Failure(t('您在该市场的角色无权进行此操作', 'Your role in this market does not allow this'))

export function getPersonName({ accounts }: State, accountId: string): string {
  const { name, loginName } = accounts.get(accountId)
  return name || loginName
}

export const getMembers = ({ marketMembers }: State, marketId: string) =>
  marketMembers.where((member) => member.marketId === marketId)

export const findMarketMember = (
  state: State,
  marketId: string,
  accountId: string,
): Row<MarketMember> | undefined =>
  getMembers(state, marketId).find((member) => member.accountId === accountId)

/**
 * Returns the membership of an account in a team market. Throws an error if the account isn't a member, or if
 * its role isn't one of `roles`.
 */
export function requireMember(
  state: State,
  marketId: string,
  accountId: string,
  roles: readonly MarketRole[] = MARKET_ROLES,
): Row<MarketMember> {
  const member = findMarketMember(state, marketId, accountId)
  if (!member) {
    throw new Failure(
      t('该用户已不在此市场中，请刷新页面', 'This user is not in the market. Please refresh the page.'),
    )
  }
  if (!roles.includes(member.role)) throw createNotAllowedError()
  return member
}

/**
 * Adds an account to the members of a team market. If the account is already a member, its role doesn't
 * change.
 */
export function addMarketMember(state: State, marketId: string, accountId: string, role: MarketRole): void {
  if (findMarketMember(state, marketId, accountId)) return
  state.marketMembers.add({ marketId, accountId, role, createTime: currentTime() })
}

export function createMarket(state: State, market: Omit<Market, 'createTime'>): Row<Market>['id'] {
  const { id } = state.markets.add({ ...market, createTime: currentTime() })
  addMarketMember(state, id, market.creatorId, 'owner')
  return id
}

export function sendNotice({ notices }: State, notice: Omit<Notice, 'createTime' | 'operateResult'>): void {
  notices.add({ ...notice, createTime: currentTime(), operateResult: NoticeState.unread })
}

export const isUnansweredInvitation = ({ offeredRole, operateResult }: Notice) =>
  offeredRole !== undefined && operateResult < NoticeState.joined

/**
 * Invites the account `accountId` to a team market. If it hasn't answered an earlier invitation to the same
 * market, the new invitation replaces the earlier one.
 */
export function sendInvitation(
  state: State,
  { marketId, accountId: inviterId }: Pick<MarketMember, 'marketId' | 'accountId'>,
  accountId: string,
  offeredRole: MarketRole,
): void {
  const [inviter, market] = [getPersonName(state, inviterId), state.markets.get(marketId).name]
  state.notices.removeWhere(
    (notice) =>
      notice.accountId === accountId && notice.marketId === marketId && isUnansweredInvitation(notice),
  )
  const text = t(
    `[${inviter}]邀请您加入团队市场[${market}]`,
    `[${inviter}] invites you to the team market [${market}]`,
  )
  sendNotice(state, { accountId, marketId, text, offeredRole })
}
