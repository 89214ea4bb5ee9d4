import { contains } from '../../base/contains'
import { malformed, type Arguments } from '../../http/arguments'
import { pageOf } from '../../http/paging'
import { findMember, MANAGERS, membersOf, OWNER, requireMember, sendInvitation } from '../../state/markets'
import { MARKET_ROLES, type MarketRole } from '../../state/rows/market'
import { OFFLINE_SESSION } from '../../state/session'
import type { ConsoleFamily } from '../family'
import { marketAccess } from './access'
import { isNamedBy, personOf } from './people'

/**
 * The roles that a member can be given. "owner" isn't one of them: a market only gets a new owner when its
 * owner leaves.
 */
const assignableRoles = MARKET_ROLES.filter((role) => role !== 'owner')

function readRole(args: Arguments): MarketRole {
  const role = assignableRoles.find((name) => name === args.text('userType'))
  if (!role) throw malformed('The argument "userType" is no role that can be given.')
  return role
}

export const marketMemberRequests: ConsoleFamily = ({ post }, engine) => {
  const state = engine.wholeState
  const { marketMembers, accounts } = state
  const { memberOf } = marketAccess(engine)
  const managedMemberOf = (args: Arguments) =>
    requireMember(state, memberOf(args, MANAGERS).marketId, args.text('creatorId'), assignableRoles)

  // Every member may send this request, because the page with the apps uses the list to filter apps by their
  // publisher.
  post('/api/robot/market-user/list', (args) => {
    const found = membersOf(state, memberOf(args).marketId)
      .map(({ accountId, role, createTime }) => ({
        ...personOf(state, accountId),
        userType: role,
        createTime,
      }))
      .filter(({ userName }) => contains(userName, args.optional('userName')))
      .filter(({ realName }) => contains(realName, args.optional('realName')))
    return pageOf(args.optional('sortType') === 'desc' ? found.reverse() : found, args)
  })
  post('/api/robot/market-user/role', (args) => {
    marketMembers.change(managedMemberOf(args).id, { role: readRole(args) })
    return true
  })
  post('/api/robot/market-user/delete', (args) => {
    marketMembers.remove(managedMemberOf(args).id)
    return true
  })
  post('/api/robot/market-user/leave/user', (args) =>
    membersOf(state, memberOf(args, OWNER).marketId)
      .filter(({ role }) => role !== 'owner')
      .map(({ accountId }) => personOf(state, accountId))
      .filter(({ phone }) => contains(phone, args.text('phone'))),
  )

  post('/api/robot/market-user/get/user', (args) => {
    const { marketId } = memberOf(args, MANAGERS)
    return accounts
      .where(({ id }) => id !== OFFLINE_SESSION.accountId && !findMember(state, marketId, id))
      .map(({ id }) => personOf(state, id))
      .filter((person) => isNamedBy(person, args.text('keyword')))
  })
  post('/api/robot/market-user/invite', (args) => {
    const inviter = memberOf(args, MANAGERS)
    const invitees = args
      .records('userInfoList')
      .map((entry) => ({ id: accounts.get(entry.text('creatorId')).id, role: readRole(entry) }))
      .filter(({ id }) => !findMember(state, inviter.marketId, id))
    for (const { id, role } of invitees) sendInvitation(state, inviter, id, role)
    return invitees.length > 0
  })
}
