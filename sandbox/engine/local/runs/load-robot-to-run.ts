import { getDraftSnapshot } from '../../state/robot-snapshot'
import { getParametersWithUserValues, getRobotVersion } from '../../state/robot-versions'
import type { RunMode } from '../../state/rows/robot-record'
import type { RobotSnapshot } from '../../state/rows/robot-snapshot'
import type { State } from '../../state/state'

/**
 * A copy of everything that belongs to a robot, made when the run starts. Later changes in the editor don't
 * affect the run.
 */
export interface RunnableRobot {
  id: string
  workspaceId: string
  name: string
  /** Number of the published version. Empty if the draft is run. */
  version: string
  snapshot: RobotSnapshot
  /**
   * Values for the parameters of the main process, by the names of the parameters. They replace the default
   * values of the parameters.
   */
  values: Record<string, string>
}

/**
 * Returns the robot for a run. The executor and tasks run the enabled version of a robot. The editor and the
 * list of the designer run the draft.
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
