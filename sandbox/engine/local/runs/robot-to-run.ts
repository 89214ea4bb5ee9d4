import { snapshotOf } from '../../state/robot-snapshot'
import { userParametersOf, versionOf } from '../../state/robot-versions'
import type { RunMode } from '../../state/rows/robot-record'
import type { RobotSnapshot } from '../../state/rows/robot-snapshot'
import type { State } from '../../state/state'

/** What a run works on: edits that come later don't reach it. */
export interface RunnableRobot {
  id: string
  workspaceId: string
  name: string
  /** Empty for the draft. */
  version: string
  snapshot: RobotSnapshot
  /** Stored values by parameter name, in place of those that the parameters of its main process have. */
  values: Record<string, string>
}

/** The executor and tasks run the enabled version; the editor and the designer's list run the draft. */
export function robotToRun(state: State, robotId: string, mode: RunMode): RunnableRobot {
  const { id, workspaceId, name } = state.robots.get(robotId)
  const robot = { id, workspaceId, name }
  if (mode !== 'EXECUTOR' && mode !== 'CRONTAB') {
    return { ...robot, version: '', snapshot: snapshotOf(state, id), values: {} }
  }
  const enabled = versionOf(state, id)
  const parameters = mode === 'EXECUTOR' ? userParametersOf(state, enabled) : []
  const values = Object.fromEntries(parameters.map(({ varName, varValue }) => [varName, varValue]))
  return { ...robot, version: String(enabled.version), snapshot: enabled.snapshot, values }
}
