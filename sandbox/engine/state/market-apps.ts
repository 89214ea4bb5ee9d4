// Apps lead from one workspace into another, so everything here takes the whole state.
import { t } from '../base/language'
import { newId } from '../base/new-id'
import type { Row } from '../base/table'
import { currentTime } from '../base/time'
import { findMember, membersOf, sendNotice } from './markets'
import { versionOf, versionsOf } from './robot-versions'
import { addRobotFrom } from './robots'
import type { MarketApp } from './rows/market'
import type { Robot, RobotOrigin } from './rows/robot'
import type { RobotVersion, VersionDescription } from './rows/robot-version'
import type { Session } from './rows/session'
import type { State } from './state'
import { takeOverVersion } from './take-over-version'

type Listing = Omit<MarketApp, 'createTime' | 'checkNum' | 'downloadNum'>

export const iconUrlOf = ({ icon, color }: VersionDescription) => `${icon}&color=${color}`

export const appsOfRobot = ({ marketApps }: State, robotId: string) =>
  marketApps.where((app) => app.robotId === robotId)

/** The version that the market hands out unless another is asked for. */
export const offeredVersionOf = (state: State, { robotId, audit }: MarketApp) =>
  versionOf(state, robotId, audit?.version)

/** The newest first. What the publisher has not enabled yet is not on offer. */
export function appVersionsOf(state: State, app: MarketApp): Row<RobotVersion>[] {
  const offered = offeredVersionOf(state, app)
  return app.audit
    ? [offered]
    : versionsOf(state, app.robotId).filter((row) => row.version <= offered.version)
}

/** Lists the robot in the market, or changes how it is listed there. */
export function listApp(state: State, listing: Listing): Row<MarketApp> {
  const listed = appsOfRobot(state, listing.robotId).find(({ marketId }) => marketId === listing.marketId)
  if (listed) return state.marketApps.change(listed.id, listing)
  return state.marketApps.add({ ...listing, createTime: currentTime(), checkNum: 0, downloadNum: 0 })
}

/** Tells the other members which version the market offers now. */
export function announceApp(state: State, app: MarketApp): void {
  const { marketId, robotId, publisherId } = app
  const [market, name] = [state.markets.get(marketId).name, state.robots.get(robotId).name]
  const { version } = offeredVersionOf(state, app)
  const text = t(
    `团队市场[${market}]上架了[${name}]的版本 ${version}`,
    `Version ${version} of [${name}] is now in [${market}]`,
  )
  for (const { accountId } of membersOf(state, marketId)) {
    if (accountId !== publisherId) sendNotice(state, { accountId, marketId, text })
  }
}

/** The app's copies in the executors of all workspaces. */
export const executorCopiesOf = ({ robots }: State, appId: string) =>
  robots.where(({ origin }) => origin?.appId === appId && origin.lists.includes('execute'))

export function addCopyOfApp(
  state: State,
  app: Row<MarketApp>,
  version: RobotVersion,
  {
    workspaceId,
    name,
    ...whence
  }: Pick<Robot, 'workspaceId' | 'name'> & Pick<RobotOrigin, 'lists' | 'sourceName'>,
): void {
  const id = newId()
  // The executor's copy follows its source, which an editable draft would not.
  const isEditable = app.isEditable && whence.lists.includes('design')
  const origin = { appId: app.id, robotId: app.robotId, isEditable, ...whence }
  addRobotFrom(state, { id, workspaceId, name, origin }, version.snapshot)
  takeOverVersion(state, id, version)
}

/** The newer version that an obtained robot may pull. A deployed one gets its versions pushed. */
export function updateOf(state: State, { origin, enabledVersion, workspaceId }: Robot) {
  if (!origin || origin.sourceName === '部署' || !state.marketApps.has(origin.appId)) return undefined
  const app = state.marketApps.get(origin.appId)
  if (!findMember(state, app.marketId, state.workspaces.get(workspaceId).accountId)) return undefined
  const offered = offeredVersionOf(state, app)
  return offered.version > enabledVersion ? offered : undefined
}

/** Whether a foreign upload belongs to a version that the user may look at, or has obtained. */
export function isSharedUpload(state: State, { accountId, workspaceId }: Session, uploadId: string): boolean {
  if (!state.uploads.has(uploadId)) return false
  const uploadedIn = state.uploads.get(uploadId).workspaceId
  const isUploader = (robotId: string) =>
    state.robots.has(robotId) && state.robots.get(robotId).workspaceId === uploadedIn
  const listed = state.marketApps
    .where(({ robotId, marketId }) => isUploader(robotId) && !!findMember(state, marketId, accountId))
    .flatMap((app) => appVersionsOf(state, app))
  const obtained = state.robots
    .where((robot) => robot.workspaceId === workspaceId && isUploader(robot.origin?.robotId ?? ''))
    .flatMap(({ origin, id }) => {
      const held = versionsOf(state, id).map(({ version }) => version)
      return versionsOf(state, origin?.robotId ?? '').filter(({ version }) => held.includes(version))
    })
  return [...listed, ...obtained].some((version) => JSON.stringify(version).includes(uploadId))
}
