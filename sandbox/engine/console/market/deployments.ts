/*
 * Handles the console requests with which a market's managers place a shared robot directly in
 * other members' executors and later send them a chosen version. A deployment has no table of its
 * own: it is a runnable copy of the app whose origin has the source name "部署", and the requests
 * find their targets by searching for such copies. Both requests that change something first work
 * out their complete list of targets, so a bad account id is reported before the first robot
 * changes.
 */
import { matchesSearchText } from '../../base/matches-search-text'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Row } from '../../base/table'
import { addCopyOfApp, getRunnableCopies, getOfferedVersion } from '../../state/market-apps'
import { getMembers, getPersonName, requireMember } from '../../state/markets'
import type { MarketApp } from '../../state/rows/market'
import { copyVersionToRobot } from '../../state/copy-version-to-robot'
import type { ConsoleRequestGroup } from '../console-request-group'
import { createMarketAccess } from './access'
import { getVersionOfApp } from './get-version-of-app'
import { matchesNameOrPhone, getPersonDetails } from './people'

export const deploymentRequests: ConsoleRequestGroup = ({ post }, engine) => {
  const { wholeState: state, session } = engine
  const { workspaces, robots } = state
  const { getManagedApp } = createMarketAccess(engine)

  // The account comes from the workspace that holds the copy. Copies with another source name,
  // such as those that members obtained themselves, don't count as deployments.
  const deploymentsOf = (app: Row<MarketApp>) =>
    getRunnableCopies(state, app.id)
      .filter(({ origin }) => origin?.sourceName === '部署')
      .map((robot) => ({ robot, accountId: workspaces.get(robot.workspaceId).accountId }))

  // The publisher counts as having the app already, so nobody can deploy it to them. A member who
  // obtained their own copy is still in the result, and the deploy request then converts that
  // copy.
  function membersWithoutApp(app: Row<MarketApp>): string[] {
    const deployed = [app.publisherId, ...deploymentsOf(app).map(({ accountId }) => accountId)]
    return getMembers(state, app.marketId)
      .map(({ accountId }) => accountId)
      .filter((accountId) => !deployed.includes(accountId))
  }

  /**
   * Returns the id of the workspace in which a member of the market gets a copy of a shared robot. The member
   * must be able to run robots there. A workspace with the same name as the current one of the user who
   * deploys the robot is preferred.
   */
  function findTargetWorkspace(accountId: string): string {
    // Example: the user works in "Team A". A member with the usable workspaces "Private" and "Team
    // A" gets the copy in "Team A", and a member without a usable "Team A" gets it in their first
    // usable workspace.
    const { name } = workspaces.get(session().workspaceId)
    const usable = workspaces.where(
      (row) => row.accountId === accountId && row.modules.includes('moduleExecutor'),
    )
    const target = usable.find((row) => row.name === name) ?? usable[0]
    if (target) return target.id
    const person = getPersonName(state, accountId)
    throw new Failure(t(`${person}没有可用的执行器`, `${person} has no executor`))
  }

  post('/api/robot/market-resource/deployed-user', (args) => {
    const app = getManagedApp(args)
    // The shared robot itself becomes the first record, with the publisher as its account, so the
    // list isn't empty before the first deployment.
    const source = { robot: robots.get(app.robotId), accountId: app.publisherId }
    const records = [source, ...deploymentsOf(app)]
      .map(({ robot, accountId }) => ({
        id: robot.id,
        creatorId: accountId,
        name: getPersonName(state, accountId),
        createTime: robot.createTime,
        appVersion: robot.enabledVersion,
        isCreator: accountId === app.publisherId,
      }))
      .filter(({ name }) => matchesSearchText(name, args.optionalText('realName')))
    return { records, total: records.length }
  })
  post('/api/robot/market-user/undeploy-user', (args) =>
    membersWithoutApp(getManagedApp(args))
      .map((accountId) => getPersonDetails(state, accountId))
      .filter((person) => matchesNameOrPhone(person, args.optionalText('phone'))),
  )

  post('/api/robot/market-resource/deploy', (args) => {
    const app = getManagedApp(args)
    const version = getOfferedVersion(state, app)
    const accountIds = args.list('userIdList')
    const targets = membersWithoutApp(app)
      .filter((accountId) => accountIds.includes(accountId))
      .map(findTargetWorkspace)
    // Ids of the publisher, of non-members and of accounts with a deployment drop out above. One
    // dropped id is enough to refuse the request: three ids with two targets deploy nothing.
    if (targets.length < accountIds.length) {
      throw new Failure(
        t('部分账号已部署或不在该市场中', 'Some accounts have it already, or have left the market'),
      )
    }
    for (const workspaceId of targets) {
      const executorCopy = getRunnableCopies(state, app.id).find((copy) => copy.workspaceId === workspaceId)
      if (executorCopy?.origin) {
        // The member already has a runnable copy in this workspace. Relabelling it keeps its id
        // and avoids a second copy, and from then on deploymentsOf finds it.
        robots.change(executorCopy.id, { origin: { ...executorCopy.origin, sourceName: '部署' } })
        copyVersionToRobot(state, executorCopy.id, version)
      } else {
        const { name } = robots.get(app.robotId)
        addCopyOfApp(state, app, version, { workspaceId, name, sourceName: '部署', lists: ['execute'] })
      }
    }
    return true
  })
  post('/api/robot/market-resource/update/push', (args) => {
    const app = getManagedApp(args)
    const version = getVersionOfApp(state, app, args.wholeNumber('appVersion'))
    const accountIds = args.list('userIdList')
    const targets = deploymentsOf(app).filter(({ accountId }) => accountIds.includes(accountId))
    if (targets.length < accountIds.length) {
      throw new Failure(t('部分账号未部署该应用', 'It is not deployed to some of these accounts'))
    }
    // This is a separate loop so that all memberships are checked before the first copy changes. A
    // copy can outlast its user's membership in the market.
    for (const { accountId } of targets) requireMember(state, app.marketId, accountId)
    for (const { robot } of targets) copyVersionToRobot(state, robot.id, version)
    return true
  })
}
