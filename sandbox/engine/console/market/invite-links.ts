/*
 * Lets managers of a team market create an invitation link, and lets other users look at the link
 * and join the market with it. A link is stored under the id of its market, so each market has at
 * most one, and creating another replaces it. Requests by key go through the same lookup, which
 * treats replaced, unknown and expired keys alike. The outcome for the invited user is a result
 * code in the response, not an error.
 */
import { randomUUID } from 'node:crypto'
import dayjs from 'dayjs'
import type { Row } from '../../base/table'
import { currentTime, TIME_FORMAT } from '../../base/time'
import { createInvalidRequestError, type Arguments } from '../../http/arguments'
import { findMarketMember, addMarketMember, MANAGER_ROLES, getPersonName } from '../../state/markets'
import type { InviteLink } from '../../state/rows/market'
import { findCurrentSession } from '../../state/session'
import type { ConsoleRequestGroup } from '../console-request-group'
import { createMarketAccess } from './access'

/**
 * Maps the accepted values of "expireType" to hours, for example "7D" to 168. createLink refuses a
 * value without an entry here.
 */
const lifetimeHours = new Map([
  ['4H', 4],
  ['24H', 24],
  ['7D', 7 * 24],
  ['30D', 30 * 24],
])

const Result = { joinedNow: '000', member: '001', open: '100', expired: '102' }

export const inviteLinkRequests: ConsoleRequestGroup = ({ post }, engine) => {
  const { wholeState: state, session } = engine
  const { inviteLinks } = state
  const { getMember } = createMarketAccess(engine)

  // Both times are text that runs from the year down to the second, so comparing the strings
  // compares the times. A link is no longer valid in the very second of its expireTime.
  const findValidLink = (matches: (link: Row<InviteLink>) => boolean) =>
    inviteLinks.find((link) => matches(link) && link.expireTime > currentTime())
  const requestedLink = (args: Arguments) =>
    findValidLink(({ inviteKey }) => inviteKey === args.text('inviteKey'))
  const entryOf = ({ inviteKey, expireType, expireTime }: InviteLink) => ({
    inviteKey,
    expireType,
    expireTime,
  })

  // The role check comes first, so a user who isn't a manager can't replace the link. For example,
  // "4H" at 22:30 gives an expireTime of 02:30 on the next day.
  function createLink(args: Arguments): InviteLink {
    const { marketId, accountId } = getMember(args, MANAGER_ROLES)
    const expireType = args.text('expireType')
    const hours = lifetimeHours.get(expireType)
    if (!hours) throw createInvalidRequestError('The argument "expireType" is no known lifetime.')
    const expireTime = dayjs().add(hours, 'hour').format(TIME_FORMAT)
    return inviteLinks.put({
      id: marketId,
      inviteKey: randomUUID(),
      inviterId: accountId,
      expireType,
      expireTime,
    })
  }

  // The account id is optional because a user may open the link before signing in. The result is
  // then "open", as membership can't be checked.
  function infoOf(link: Row<InviteLink> | undefined, accountId?: string) {
    if (!link) return { resultCode: Result.expired }
    return {
      resultCode: accountId && findMarketMember(state, link.id, accountId) ? Result.member : Result.open,
      marketName: state.markets.get(link.id).name,
      inviterName: getPersonName(state, link.inviterId),
    }
  }

  // The client sends this request each time the user opens the dialog with the invitation link. So return the
  // existing link, which the user may already have sent to somebody. A new link would make it invalid.
  post('/api/robot/market-invite/generate-invite-link', (args) => {
    const { marketId } = getMember(args, MANAGER_ROLES)
    // If a valid link exists, "expireType" isn't read: a request for "30D" still returns the
    // current "24H" link with its old expireTime.
    return entryOf(findValidLink(({ id }) => id === marketId) ?? createLink(args))
  })
  post('/api/robot/market-invite/reset-invite-link', (args) => entryOf(createLink(args)))
  post('/api/robot/market-invite/get-invite-info-by-invite-key', (args) =>
    infoOf(requestedLink(args), findCurrentSession({ state, isOffline: engine.isOffline })?.accountId),
  )
  post('/api/robot/market-invite/accept-invite', (args) => {
    const link = requestedLink(args)
    const info = infoOf(link, session().accountId)
    // Expired links and existing members return here, so nobody is added to the market twice. The
    // check for a missing link also lets TypeScript accept link.id below.
    if (!link || info.resultCode !== Result.open) return info
    addMarketMember(state, link.id, session().accountId, 'acquirer')
    return { ...info, resultCode: Result.joinedNow }
  })

  // The sandbox can't create invitation links for organisations, so it reports all such links as expired.
  for (const request of ['get-invite-info-by-invite-key', 'accept-invite']) {
    post(`/api/admin/enterprise-user-manage/invite/${request}`, () => ({ resultCode: Result.expired }))
  }
}
