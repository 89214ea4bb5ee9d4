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

/**
 * Returns a published version of a robot. Without a version number, returns the enabled version: the one that
 * is run outside of the editor.
 */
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
 * Throws an error if `version` isn't the next version number of the robot. This happens if another version
 * was published while the user was filling in the form for publishing.
 */
export function assertNextVersion(state: State, robotId: string, version: number): void {
  if (version === getNextVersionNumber(state, robotId)) return
  throw new Failure(
    t('该版本已发布，请重新打开发版页', 'This version is published already. Please open the form again.'),
  )
}

/** Whether the content that the user edits is the same as in the newest published version of the robot. */
export function isDraftPublished(state: State, robotId: string): boolean {
  const [newest] = getRobotVersions(state, robotId)
  return newest !== undefined && isSameSnapshot(newest.snapshot, getDraftSnapshot(state, robotId))
}

/**
 * Publishes the current content of a robot as its next version. Fields that are missing in `description` are
 * copied from the previous version, except for the update log.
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
 * Returns the parameters of a published robot with their default values. The parameters of a robot are those
 * of its main flow.
 */
export function getVersionParameters({
  snapshot: { processes, parameters },
}: RobotVersion): Row<Parameter>[] {
  const main = processes.find(({ name }) => name === MAIN_PROCESS)
  return parameters.filter(({ resourceId }) => resourceId === main?.id)
}

/**
 * Returns the parameters of a published robot. If the user has set a value in the list of published robots,
 * it replaces the default value.
 */
export function getParametersWithUserValues({ userValues }: State, version: RobotVersion): Row<Parameter>[] {
  const values = userValues.has(version.robotId) ? userValues.get(version.robotId).values : []
  return getVersionParameters(version).map((parameter) => ({
    ...parameter,
    ...values.find(({ varName }) => varName === parameter.varName),
  }))
}
