import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import { foundMarket, membersOf, OWNER, personName } from '../../state/markets'
import type { MarketMember } from '../../state/rows/market'
import type { ConsoleFamily } from '../family'
import { marketAccess } from './access'

function describedBy(args: Arguments) {
  const [name, description] = [args.optional('marketName').trim(), args.optional('marketDescribe')]
  if (name && name.length <= 20 && description.length <= 500) return { name, description }
  throw new Failure(
    t(
      '名称须为 1 至 20 个字符，描述不超过 500 个字符',
      'A name has 1 to 20 characters, a description up to 500',
    ),
  )
}

export const marketTeamRequests: ConsoleFamily = ({ post }, engine) => {
  const { wholeState: state, session } = engine
  const { markets, marketMembers, accounts } = state
  const { memberOf } = marketAccess(engine)

  function entryOf({ marketId, role }: MarketMember) {
    const { name, description, creatorId, createTime } = markets.get(marketId)
    return {
      marketId,
      marketName: name,
      marketDescribe: description,
      userName: personName(state, creatorId),
      createTime,
      userType: role,
      marketType: 'team',
    }
  }

  // Pages select the first, which should be the one just founded or joined.
  post('/api/robot/market-team/get-list', () =>
    marketMembers
      .where(({ accountId }) => accountId === session().accountId)
      .map(entryOf)
      .reverse(),
  )
  post('/api/robot/market-team/add', (args) => {
    foundMarket(state, { ...describedBy(args), creatorId: session().accountId, auditsReleases: false })
    return true
  })
  post('/api/robot/market-team/info', (args) => entryOf(memberOf(args)))
  post('/api/robot/market-team/edit', (args) => {
    markets.change(memberOf(args, OWNER).marketId, describedBy(args))
    return true
  })
  post('/api/robot/market-team/leave', (args) => {
    const leaver = memberOf(args)
    if (leaver.role === 'owner') {
      const heir = membersOf(state, leaver.marketId).find(
        ({ id, accountId }) =>
          id !== leaver.id && accounts.get(accountId).phone === args.optional('newOwner'),
      )
      if (!heir) {
        throw new Failure(
          t(
            '请刷新页面，并将所有权移交给其他成员',
            'Please refresh the page and hand the market to another member',
          ),
        )
      }
      marketMembers.change(heir.id, { role: 'owner' })
    }
    marketMembers.remove(leaver.id)
    return true
  })
  post('/api/robot/market-team/dissolve', (args) => {
    const { id, name } = markets.get(memberOf(args, OWNER).marketId)
    if (args.text('marketName') !== name) {
      throw new Failure(t('团队名称不正确', 'This is not the name of the team'))
    }
    markets.remove(id)
    return true
  })
}
