import { Failure } from '../../base/failure'
import { inLanguageOf, t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import { announceApp, appsOfRobot, listApp } from '../../state/market-apps'
import { submitApplication } from '../../state/market-applications'
import { PUBLISHERS, requireMember } from '../../state/markets'
import { versionOf } from '../../state/robot-versions'
import type { ConsoleFamily } from '../family'

export const releaseRequests: ConsoleFamily = ({ post }, { state: own, wholeState: state, session }) => {
  const audits = (marketId: string) => state.markets.get(marketId).auditsReleases
  const checkedRobotOf = (args: Arguments, versionName: string) =>
    versionOf(own, args.text('robotId'), args.wholeNumber(versionName)).robotId

  /** The listings that a share asks for, if the user may make all of them. */
  function listingsOf(args: Arguments) {
    const { robotId } = versionOf(own, args.text('robotId'))
    if (own.robots.get(robotId).origin?.isEditable === false) {
      throw new Failure(
        t('该应用未开放源码，不能分享', 'An application with a closed source cannot be shared'),
      )
    }
    return args.textList('marketIdList').map((id) => {
      const { marketId, accountId } = requireMember(state, id, session().accountId, PUBLISHERS)
      const isEditable = args.wholeNumber('editFlag') === 1
      return { marketId, robotId, publisherId: accountId, category: args.optional('category'), isEditable }
    })
  }

  function applyForRelease(robotId: string, status: 'pending' | 'approved'): void {
    submitApplication(state, { accountId: session().accountId, robotId, applicationType: 'release', status })
  }

  // The check names no market, so it speaks for all that the user may share to.
  post('/api/robot/application/pre-release-check', (args) => {
    checkedRobotOf(args, 'version')
    return state.marketMembers
      .where(({ accountId, role }) => accountId === session().accountId && PUBLISHERS.includes(role))
      .some(({ marketId }) => audits(marketId))
  })
  post('/api/robot/market-resource/share', (args) => {
    const listings = listingsOf(args)
    if (listings.some(({ marketId }) => audits(marketId))) {
      throw new Failure(t('该市场开启了上架前审核，请发起申请', 'This market audits releases. Please apply.'))
    }
    for (const listing of listings) announceApp(state, listApp(state, listing))
    return true
  })
  post('/api/robot/application/submit-release-application', (args) => {
    const listings = listingsOf(args)
    const free = listings.filter(({ marketId }) => !audits(marketId))
    applyForRelease(
      checkedRobotOf(args, 'robotVersion'),
      free.length < listings.length ? 'pending' : 'approved',
    )
    for (const listing of free) announceApp(state, listApp(state, listing))
    return true
  })

  post('/api/robot/application/pre-submit-after-publish-check', (args) => {
    const audited = appsOfRobot(state, checkedRobotOf(args, 'version')).filter(({ audit }) => audit)
    return audited.length ? { marketIdList: audited.map(({ marketId }) => marketId) } : null
  })
  post('/api/robot/application/submit-after-publish', (args, request) => {
    applyForRelease(checkedRobotOf(args, 'robotVersion'), 'pending')
    return inLanguageOf(request, t('上架申请已提交，请等待审核', 'The application waits for its audit'))
  })
}
