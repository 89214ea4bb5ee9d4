/*
 * Answers the requests about the members of a team market: listing them, changing their roles,
 * removing them and inviting others. Each handler first calls getMember, which finds the market
 * and checks the role of the user who asks. Reading the list needs only membership, finding a new
 * owner needs the owner, and the rest needs a manager. Invited accounts don't become members here,
 * as they have to accept the invitation first.
 */
import { matchesSearchText } from '../../base/matches-search-text'
import { createInvalidRequestError, type Arguments } from '../../http/arguments'
import { selectPage } from '../../http/select-page'
import {
  findMarketMember,
  MANAGER_ROLES,
  getMembers,
  OWNER_ROLES,
  requireMember,
  sendInvitation,
} from '../../state/markets'
import { MARKET_ROLES, type MarketRole } from '../../state/rows/market'
import { OFFLINE_SESSION } from '../../state/session'
import type { ConsoleRequestGroup } from '../console-request-group'
import { createMarketAccess } from './access'
import { matchesNameOrPhone, getPersonDetails } from './people'

/**
 * The roles that a manager can give to a member of a team market. The role "owner" isn't included, because a
 * market only gets a new owner when the current owner leaves.
 */
const assignableRoles = MARKET_ROLES.filter((role) => role !== 'owner')

/**
 * Comparing with the list instead of casting the text ensures that "owner" and unknown names are
 * refused, both for role changes and for invitations.
 */
function readRole(args: Arguments): MarketRole {
  const role = assignableRoles.find((name) => name === args.text('userType'))
  if (!role) throw createInvalidRequestError('The argument "userType" is no role that can be given.')
  return role
}

export const marketMemberRequests: ConsoleRequestGroup = ({ post }, engine) => {
  const state = engine.wholeState
  const { marketMembers, accounts } = state
  const { getMember } = createMarketAccess(engine)
  // Checks the user who asks first and then the member they want to change, in the same market.
  // Passing assignableRoles keeps managers from changing or removing the owner.
  const managedMemberOf = (args: Arguments) =>
    requireMember(state, getMember(args, MANAGER_ROLES).marketId, args.text('creatorId'), assignableRoles)

  // Every member may request the list of members, not only managers: the client needs this list to filter the
  // shared robots by their publisher.
  post('/api/robot/market-user/list', (args) => {
    const found = getMembers(state, getMember(args).marketId)
      .map(({ accountId, role, createTime }) => ({
        ...getPersonDetails(state, accountId),
        userType: role,
        createTime,
      }))
      .filter(({ userName }) => matchesSearchText(userName, args.optionalText('userName')))
      .filter(({ realName }) => matchesSearchText(realName, args.optionalText('realName')))
    // The order is reversed before the page is cut out, so the first page of a descending list
    // starts with the last member.
    return selectPage(args.optionalText('sortType') === 'desc' ? found.reverse() : found, args)
  })
  post('/api/robot/market-user/role', (args) => {
    marketMembers.change(managedMemberOf(args).id, { role: readRole(args) })
    return true
  })
  post('/api/robot/market-user/delete', (args) => {
    marketMembers.remove(managedMemberOf(args).id)
    return true
  })
  // Offers the owner the people who could take over the market, so the owner is left out.
  post('/api/robot/market-user/leave/user', (args) =>
    getMembers(state, getMember(args, OWNER_ROLES).marketId)
      .filter(({ role }) => role !== 'owner')
      .map(({ accountId }) => getPersonDetails(state, accountId))
      .filter(({ phone }) => matchesSearchText(phone, args.text('phone'))),
  )

  post('/api/robot/market-user/get/user', (args) => {
    const { marketId } = getMember(args, MANAGER_ROLES)
    // The account of the offline session is no person to invite, so it is left out along with the
    // current members.
    return accounts
      .where(({ id }) => id !== OFFLINE_SESSION.accountId && !findMarketMember(state, marketId, id))
      .map(({ id }) => getPersonDetails(state, id))
      .filter((person) => matchesNameOrPhone(person, args.text('keyword')))
  })
  post('/api/robot/market-user/invite', (args) => {
    const inviter = getMember(args, MANAGER_ROLES)
    // The whole list is read before the first invitation is sent, so an entry with a bad role
    // stops the request without inviting anybody.
    const invitees = args
      .records('userInfoList')
      .map((entry) => ({ id: accounts.get(entry.text('creatorId')).id, role: readRole(entry) }))
      .filter(({ id }) => !findMarketMember(state, inviter.marketId, id))
    for (const { id, role } of invitees) sendInvitation(state, inviter, id, role)
    // The result is false if all the accounts were members already and nobody was invited.
    return invitees.length > 0
  })
}
