/*
 * Lets the user list, create, edit, leave and dissolve team markets. Requests about an existing
 * market begin with `getMember`, which yields the caller's member row, and the handlers take the
 * market id from that row. Editing and dissolving also pass `OWNER_ROLES` to it.
 */
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import { createMarket, getMembers, OWNER_ROLES, getPersonName } from '../../state/markets'
import type { MarketMember } from '../../state/rows/market'
import type { ConsoleRequestGroup } from '../console-request-group'
import { createMarketAccess } from './access'

/**
 * Creating and editing share these limits. The name is trimmed before it's measured and stored, so
 * a name of spaces counts as empty and fails. The description is kept as sent.
 */
function readDescription(args: Arguments) {
  const [name, description] = [args.optionalText('marketName').trim(), args.optionalText('marketDescribe')]
  if (name && name.length <= 20 && description.length <= 500) return { name, description }
  throw new Failure(
    t(
      '名称须为 1 至 20 个字符，描述不超过 500 个字符',
      'A name has 1 to 20 characters, a description up to 500',
    ),
  )
}

export const marketTeamRequests: ConsoleRequestGroup = ({ post }, engine) => {
  const { wholeState: state, session } = engine
  const { markets, marketMembers, accounts } = state
  const { getMember } = createMarketAccess(engine)

  // `userName` is the creator, who may no longer be the owner: handing over a market changes roles
  // but not `creatorId`. `userType` is the role of the member row that was passed in.
  function entryOf({ marketId, role }: MarketMember) {
    const { name, description, creatorId, createTime } = markets.get(marketId)
    return {
      marketId,
      marketName: name,
      marketDescribe: description,
      userName: getPersonName(state, creatorId),
      createTime,
      userType: role,
      marketType: 'team',
    }
  }

  // Return the newest team market first. The client selects the first one in the list, and the user has
  // usually just created or joined the newest one.
  post('/api/robot/market-team/get-list', () =>
    marketMembers
      .where(({ accountId }) => accountId === session().accountId)
      .map(entryOf)
      .reverse(),
  )
  post('/api/robot/market-team/add', (args) => {
    createMarket(state, { ...readDescription(args), creatorId: session().accountId, auditsReleases: false })
    return true
  })
  post('/api/robot/market-team/info', (args) => entryOf(getMember(args)))
  post('/api/robot/market-team/edit', (args) => {
    markets.change(getMember(args, OWNER_ROLES).marketId, readDescription(args))
    return true
  })
  post('/api/robot/market-team/leave', (args) => {
    const leavingMember = getMember(args)
    if (leavingMember.role === 'owner') {
      // The successor is identified by phone among the other members. An owner who enters their
      // own phone, or who is the only member, finds nobody and can't leave.
      const newOwner = getMembers(state, leavingMember.marketId).find(
        ({ id, accountId }) =>
          id !== leavingMember.id && accounts.get(accountId).phone === args.optionalText('newOwner'),
      )
      if (!newOwner) {
        throw new Failure(
          t(
            '请刷新页面，并将所有权移交给其他成员',
            'Please refresh the page and hand the market to another member',
          ),
        )
      }
      // Promote the successor before removing the old owner, so that the market has an owner at
      // each step.
      marketMembers.change(newOwner.id, { role: 'owner' })
    }
    marketMembers.remove(leavingMember.id)
    return true
  })
  post('/api/robot/market-team/dissolve', (args) => {
    const { id, name } = markets.get(getMember(args, OWNER_ROLES).marketId)
    // The comparison is exact, so a difference in case is enough to refuse.
    if (args.text('marketName') !== name) {
      throw new Failure(t('团队名称不正确', 'This is not the name of the team'))
    }
    markets.remove(id)
    return true
  })
}
