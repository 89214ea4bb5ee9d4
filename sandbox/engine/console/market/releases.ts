/*
 * Shares robots in team markets, either directly or through an application that waits for an
 * audit. Sharing and applying both start with `listingsOf`, which checks the robot and every
 * requested market before anything is stored. The audit setting of each market then decides
 * whether the app is added at once. Robots and versions are looked up in the user's workspace,
 * whereas markets, apps and applications belong to the whole state.
 */
import { Failure } from '../../base/failure'
import { translateForUser, t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import { notifyMembersAboutApp, getAppsOfRobot, addAppToMarket } from '../../state/market-apps'
import { submitApplication } from '../../state/market-applications'
import { PUBLISHER_ROLES, requireMember } from '../../state/markets'
import { getRobotVersion } from '../../state/robot-versions'
import type { ConsoleRequestGroup } from '../console-request-group'

export const releaseRequests: ConsoleRequestGroup = (
  { post },
  { state: workspaceState, wholeState: state, session },
) => {
  const requiresAudit = (marketId: string) => state.markets.get(marketId).auditsReleases
  const checkedRobotOf = (args: Arguments, versionName: string) =>
    getRobotVersion(workspaceState, args.text('robotId'), args.wholeNumber(versionName)).robotId

  /**
   * Returns the data to store for each team market in which the user wants to share a robot. Throws an error
   * if the user isn't allowed to publish in one of these markets.
   */
  function listingsOf(args: Arguments) {
    const { robotId } = getRobotVersion(workspaceState, args.text('robotId'))
    // Only an explicit false blocks sharing. A robot without an origin yields undefined here and
    // passes.
    if (workspaceState.robots.get(robotId).origin?.isEditable === false) {
      throw new Failure(
        t('该应用未开放源码，不能分享', 'An application with a closed source cannot be shared'),
      )
    }
    // The whole list is built before a caller stores anything, so a missing role in the third
    // market also keeps the robot out of the first two.
    return args.textList('marketIdList').map((id) => {
      const { marketId, accountId } = requireMember(state, id, session().accountId, PUBLISHER_ROLES)
      const isEditable = args.wholeNumber('editFlag') === 1
      return {
        marketId,
        robotId,
        publisherId: accountId,
        category: args.optionalText('category'),
        isEditable,
      }
    })
  }

  // Submits one application per call, however many markets the request names, because the
  // application itself holds no market id.
  function applyForRelease(robotId: string, status: 'pending' | 'approved'): void {
    submitApplication(state, { accountId: session().accountId, robotId, applicationType: 'release', status })
  }

  // Returns whether publishing a robot requires an audit. The request doesn't name the team market, so check
  // all markets in which the user may publish.
  post('/api/robot/application/pre-release-check', (args) => {
    checkedRobotOf(args, 'version')
    return state.marketMembers
      .where(({ accountId, role }) => accountId === session().accountId && PUBLISHER_ROLES.includes(role))
      .some(({ marketId }) => requiresAudit(marketId))
  })
  post('/api/robot/market-resource/share', (args) => {
    const listings = listingsOf(args)
    // One auditing market refuses the whole request: if A doesn't audit and B does, the robot
    // isn't added to A either.
    if (listings.some(({ marketId }) => requiresAudit(marketId))) {
      throw new Failure(t('该市场开启了上架前审核，请发起申请', 'This market audits releases. Please apply.'))
    }
    for (const listing of listings) notifyMembersAboutApp(state, addAppToMarket(state, listing))
    return true
  })
  post('/api/robot/application/submit-release-application', (args) => {
    const listings = listingsOf(args)
    // Splits a mixed request. With three markets of which one audits, two remain here, and 2 < 3
    // makes the application pending. If none audits, 3 < 3 is false and it counts as approved at
    // once.
    const withoutAudit = listings.filter(({ marketId }) => !requiresAudit(marketId))
    applyForRelease(
      checkedRobotOf(args, 'robotVersion'),
      withoutAudit.length < listings.length ? 'pending' : 'approved',
    )
    // Only markets without an audit get the app now. For the others, this request leaves nothing
    // but the pending application.
    for (const listing of withoutAudit) notifyMembersAboutApp(state, addAppToMarket(state, listing))
    return true
  })

  post('/api/robot/application/pre-submit-after-publish-check', (args) => {
    const audited = getAppsOfRobot(state, checkedRobotOf(args, 'version')).filter(({ audit }) => audit)
    return audited.length ? { marketIdList: audited.map(({ marketId }) => marketId) } : null
  })
  post('/api/robot/application/submit-after-publish', (args, request) => {
    // Unlike the first release, this application is pending whatever the markets' audit settings
    // are.
    applyForRelease(checkedRobotOf(args, 'robotVersion'), 'pending')
    return translateForUser(request, t('上架申请已提交，请等待审核', 'The application waits for its audit'))
  })
}
