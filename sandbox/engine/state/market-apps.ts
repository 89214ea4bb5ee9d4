// The apps of a team market are robots that users share with other workspaces. So the functions in this file
// need the data of all workspaces.
import { t } from '../base/language'
import { newId } from '../base/new-id'
import type { Row } from '../base/table'
import { currentTime } from '../base/time'
import { findMarketMember, getMembers, sendNotice } from './markets'
import { getRobotVersion, getRobotVersions } from './robot-versions'
import { addRobotCopy } from './robots'
import type { MarketApp } from './rows/market'
import type { Robot, RobotOrigin } from './rows/robot'
import type { RobotVersion, VersionDescription } from './rows/robot-version'
import type { Session } from './rows/session'
import type { State } from './state'
import { copyVersionToRobot } from './copy-version-to-robot'

type Listing = Omit<MarketApp, 'createTime' | 'checkNum' | 'downloadNum'>

export const getIconUrl = ({ icon, color }: VersionDescription) => `${icon}&color=${color}`

export const getAppsOfRobot = ({ marketApps }: State, robotId: string) =>
  marketApps.where((app) => app.robotId === robotId)

/**
 * Returns the version of a shared robot that users get from a team market if they don't choose another
 * version.
 */
export const getOfferedVersion = (state: State, { robotId, audit }: MarketApp) =>
  getRobotVersion(state, robotId, audit?.version)

/**
 * Returns the versions of a shared robot that users can get from a team market, newest first. Versions that
 * are newer than the one that the publisher has enabled aren't offered.
 */
export function getOfferedVersions(state: State, app: MarketApp): Row<RobotVersion>[] {
  const offered = getOfferedVersion(state, app)
  return app.audit
    ? [offered]
    : getRobotVersions(state, app.robotId).filter((row) => row.version <= offered.version)
}

/**
 * Adds a shared robot to a team market. If the market already contains this robot, updates its category and
 * its other properties instead.
 */
export function addAppToMarket(state: State, listing: Listing): Row<MarketApp> {
  const existing = getAppsOfRobot(state, listing.robotId).find(
    ({ marketId }) => marketId === listing.marketId,
  )
  if (existing) return state.marketApps.change(existing.id, listing)
  return state.marketApps.add({ ...listing, createTime: currentTime(), checkNum: 0, downloadNum: 0 })
}

/**
 * Notifies the members of a team market that the current version of a shared robot is available. The
 * publisher of the robot isn't notified.
 */
export function notifyMembersAboutApp(state: State, app: MarketApp): void {
  const { marketId, robotId, publisherId } = app
  const [market, name] = [state.markets.get(marketId).name, state.robots.get(robotId).name]
  const { version } = getOfferedVersion(state, app)
  const text = t(
    `团队市场[${market}]上架了[${name}]的版本 ${version}`,
    `Version ${version} of [${name}] is now in [${market}]`,
  )
  for (const { accountId } of getMembers(state, marketId)) {
    if (accountId !== publisherId) sendNotice(state, { accountId, marketId, text })
  }
}

/**
 * Returns the copies of a shared robot that users have obtained in order to run them. Copies that were only
 * obtained for editing aren't included.
 */
export const getRunnableCopies = ({ robots }: State, appId: string) =>
  robots.where(({ origin }) => origin?.appId === appId && origin.lists.includes('execute'))

export function addCopyOfApp(
  state: State,
  app: Row<MarketApp>,
  version: RobotVersion,
  {
    workspaceId,
    name,
    ...source
  }: Pick<Robot, 'workspaceId' | 'name'> & Pick<RobotOrigin, 'lists' | 'sourceName'>,
): void {
  const id = newId()
  // A copy that the user only wants to run must not be edited: each update replaces its flows by those of a
  // newer version.
  const isEditable = app.isEditable && source.lists.includes('design')
  const origin = { appId: app.id, robotId: app.robotId, isEditable, ...source }
  addRobotCopy(state, { id, workspaceId, name, origin }, version.snapshot)
  copyVersionToRobot(state, id, version)
}

/**
 * Returns the newer version to which the user can update a robot from a team market, if there is one. Returns
 * undefined for a robot that its publisher has deployed to the user, because only the publisher can update
 * such a robot.
 */
export function findNewerVersion(state: State, { origin, enabledVersion, workspaceId }: Robot) {
  if (!origin || origin.sourceName === '部署' || !state.marketApps.has(origin.appId)) return undefined
  const app = state.marketApps.get(origin.appId)
  if (!findMarketMember(state, app.marketId, state.workspaces.get(workspaceId).accountId)) return undefined
  const offered = getOfferedVersion(state, app)
  return offered.version > enabledVersion ? offered : undefined
}

/**
 * Whether the user may download a file that was uploaded in another workspace. The file must belong to a
 * version of a shared robot that the user can see in a team market, or has already got from there.
 */
export function canReadSharedUpload(
  state: State,
  { accountId, workspaceId }: Session,
  uploadId: string,
): boolean {
  if (!state.uploads.has(uploadId)) return false
  const uploadedIn = state.uploads.get(uploadId).workspaceId
  const isUploader = (robotId: string) =>
    state.robots.has(robotId) && state.robots.get(robotId).workspaceId === uploadedIn
  const listedVersions = state.marketApps
    .where(({ robotId, marketId }) => isUploader(robotId) && !!findMarketMember(state, marketId, accountId))
    .flatMap((app) => getOfferedVersions(state, app))
  const obtained = state.robots
    .where((robot) => robot.workspaceId === workspaceId && isUploader(robot.origin?.robotId ?? ''))
    .flatMap(({ origin, id }) => {
      const obtainedVersions = getRobotVersions(state, id).map(({ version }) => version)
      return getRobotVersions(state, origin?.robotId ?? '').filter(({ version }) =>
        obtainedVersions.includes(version),
      )
    })
  return [...listedVersions, ...obtained].some((version) => JSON.stringify(version).includes(uploadId))
}
