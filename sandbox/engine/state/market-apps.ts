// Apps are shared between workspaces, so the functions in this file need the data of all workspaces.
import { t } from '../base/language'
import { newId } from '../base/new-id'
import type { Row } from '../base/table'
import { currentTime } from '../base/time'
import { findMember, getMembers, sendNotice } from './markets'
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

/** Returns the version that users obtain from a market unless they choose another one. */
export const getOfferedVersion = (state: State, { robotId, audit }: MarketApp) =>
  getRobotVersion(state, robotId, audit?.version)

/**
 * Returns the versions that a market offers, newest first. Versions that are newer than the publisher's
 * enabled version aren't offered.
 */
export function getOfferedVersions(state: State, app: MarketApp): Row<RobotVersion>[] {
  const offered = getOfferedVersion(state, app)
  return app.audit
    ? [offered]
    : getRobotVersions(state, app.robotId).filter((row) => row.version <= offered.version)
}

/** Adds a robot to the apps of a market. If the robot is already there, updates its entry. */
export function addAppToMarket(state: State, listing: Listing): Row<MarketApp> {
  const existing = getAppsOfRobot(state, listing.robotId).find(
    ({ marketId }) => marketId === listing.marketId,
  )
  if (existing) return state.marketApps.change(existing.id, listing)
  return state.marketApps.add({ ...listing, createTime: currentTime(), checkNum: 0, downloadNum: 0 })
}

/** Notifies the other members of the market that the current version of an app is available. */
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

/** Returns the copies of an app that users have in their executors. */
export const getExecutorCopies = ({ robots }: State, appId: string) =>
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
  // Only a copy in the designer can be edited. A copy in the executor must remain unchanged, so that it can
  // be updated to newer versions of the app.
  const isEditable = app.isEditable && source.lists.includes('design')
  const origin = { appId: app.id, robotId: app.robotId, isEditable, ...source }
  addRobotCopy(state, { id, workspaceId, name, origin }, version.snapshot)
  copyVersionToRobot(state, id, version)
}

/**
 * Returns the newer version to which the user can update an obtained robot. Returns undefined for a deployed
 * robot, because its publisher decides on updates.
 */
export function findNewerVersion(state: State, { origin, enabledVersion, workspaceId }: Robot) {
  if (!origin || origin.sourceName === '部署' || !state.marketApps.has(origin.appId)) return undefined
  const app = state.marketApps.get(origin.appId)
  if (!findMember(state, app.marketId, state.workspaces.get(workspaceId).accountId)) return undefined
  const offered = getOfferedVersion(state, app)
  return offered.version > enabledVersion ? offered : undefined
}

/**
 * Whether the user may download a file from another workspace. This is the case if the file belongs to a
 * version that the user can see in a market or has already obtained.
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
    .where(({ robotId, marketId }) => isUploader(robotId) && !!findMember(state, marketId, accountId))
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
