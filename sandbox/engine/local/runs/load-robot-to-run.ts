import { getDraftSnapshot } from '../../state/robot-snapshot'
import { getParametersWithUserValues, getRobotVersion } from '../../state/robot-versions'
import type { RunMode } from '../../state/rows/robot-record'
import type { RobotSnapshot } from '../../state/rows/robot-snapshot'
import type { State } from '../../state/state'

/**
 * A copy of everything that belongs to a robot, made when the run starts. So changes in the editor don't
 * affect the run.
 */
export interface RunnableRobot {
  id: string
  workspaceId: string
  name: string
  /** Number of the published version that is run. Empty if the draft is run. */
  version: string
  snapshot: RobotSnapshot
  /**
   * Values for the parameters of the main flow, by the names of the parameters. They replace the default
   * values.
   */
  values: Record<string, string>
}

/**
 * Returns the robot for a run. Runs from the list of published robots, and runs that a task has started, use
 * the enabled version. Runs from the editor and from the list of robots to edit use the draft.
 */
export function loadRobotToRun(state: State, robotId: string, mode: RunMode): RunnableRobot {
  const { id, workspaceId, name } = state.robots.get(robotId)
  const robot = { id, workspaceId, name }
  if (mode !== 'EXECUTOR' && mode !== 'CRONTAB') {
    return { ...robot, version: '', snapshot: getDraftSnapshot(state, id), values: {} }
  }
  const enabled = getRobotVersion(state, id)
  const parameters = mode === 'EXECUTOR' ? getParametersWithUserValues(state, enabled) : []
  const values = Object.fromEntries(parameters.map(({ varName, varValue }) => [varName, varValue]))
  return { ...robot, version: String(enabled.version), snapshot: enabled.snapshot, values }
}
