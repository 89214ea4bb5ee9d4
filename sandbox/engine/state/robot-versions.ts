import { Failure } from '../base/failure'
import { t } from '../base/language'
import type { Row } from '../base/table'
import { currentTime } from '../base/time'
import { isSameSnapshot, getDraftSnapshot } from './robot-snapshot'
import type { Parameter } from './rows/parameter'
import { MAIN_PROCESS } from './rows/process'
import { NO_DESCRIPTION, type RobotVersion, type VersionDescription } from './rows/robot-version'
import type { State } from './state'

/** Returns the published versions of a robot, newest first. */
export function getRobotVersions({ robotVersions }: State, robotId: string): Row<RobotVersion>[] {
  return robotVersions.where((row) => row.robotId === robotId).sort((a, b) => b.version - a.version)
}

/** Returns a published version of a robot. Without a version number, this is the enabled version. */
export function getRobotVersion(
  state: State,
  robotId: string,
  version = state.robots.get(robotId).enabledVersion,
): Row<RobotVersion> {
  const found = state.robotVersions.find((row) => row.robotId === robotId && row.version === version)
  if (found) return found
  throw new Failure(t('该版本不存在或应用尚未发版', 'There is no such published version'))
}

export const getNextVersionNumber = (state: State, robotId: string) =>
  (getRobotVersions(state, robotId)[0]?.version ?? 0) + 1

/**
 * Throws if `version` isn't the number of the next version. This happens if another version was published
 * while the form for publishing was open.
 */
export function assertNextVersion(state: State, robotId: string, version: number): void {
  if (version === getNextVersionNumber(state, robotId)) return
  throw new Failure(
    t('该版本已发布，请重新打开发版页', 'This version is published already. Please open the form again.'),
  )
}

/** Whether the draft is the same as the newest published version. */
export function isDraftPublished(state: State, robotId: string): boolean {
  const [newest] = getRobotVersions(state, robotId)
  return newest !== undefined && isSameSnapshot(newest.snapshot, getDraftSnapshot(state, robotId))
}

/**
 * Publishes the draft of a robot as its next version. Fields that `description` doesn't contain are copied
 * from the previous version, except for the update log.
 */
export function publishDraft(
  state: State,
  robotId: string,
  description: Partial<VersionDescription> = {},
  isEnabled = true,
): Row<RobotVersion> {
  const last = getRobotVersions(state, robotId)[0]
  const published = state.robotVersions.add({
    robotId,
    version: getNextVersionNumber(state, robotId),
    createTime: currentTime(),
    description: { ...(last?.description ?? NO_DESCRIPTION), updateLog: '', ...description },
    snapshot: getDraftSnapshot(state, robotId),
  })
  const enabling = isEnabled && { enabledVersion: published.version }
  state.robots.change(robotId, { updateTime: currentTime(), ...enabling })
  return published
}

/**
 * Returns the parameters of a published robot with their default values. They are the parameters of its main
 * process.
 */
export function getVersionParameters({
  snapshot: { processes, parameters },
}: RobotVersion): Row<Parameter>[] {
  const main = processes.find(({ name }) => name === MAIN_PROCESS)
  return parameters.filter(({ resourceId }) => resourceId === main?.id)
}

/** Returns the parameters of a published robot with the values that the user has set in the executor. */
export function getParametersWithUserValues({ userValues }: State, version: RobotVersion): Row<Parameter>[] {
  const values = userValues.has(version.robotId) ? userValues.get(version.robotId).values : []
  return getVersionParameters(version).map((parameter) => ({
    ...parameter,
    ...values.find(({ varName }) => varName === parameter.varName),
  }))
}
