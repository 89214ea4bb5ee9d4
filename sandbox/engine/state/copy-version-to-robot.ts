import { currentTime } from '../base/time'
import { findComponentVersion } from './component-versions'
import { replaceRobotDraft, copySnapshotForRobot } from './robot-snapshot'
import type { Process } from './rows/process'
import type { RobotVersion } from './rows/robot-version'
import type { SavedNode } from './saved-flow'
import { type State, limitToWorkspace } from './state'

/**
 * Returns the reusable components that a flow uses, with their versions. Reads the versions from the actions
 * of the flow, because an action may still use an older version than the one in `componentUses`.
 */
function componentCallsIn({ json }: Process) {
  const flow = JSON.parse(json)
  const nodes: (Partial<SavedNode> | null)[] = Array.isArray(flow) ? flow : []
  return nodes.flatMap((node) => {
    const componentId = /^Code\.Component\.(\w+)/.exec(node?.key ?? '')?.[1]
    return componentId ? [{ componentId, version: Number(node?.version) }] : []
  })
}

/**
 * Copies the reusable components that a shared robot uses into the workspace of a user who gets this robot.
 * Without these copies, the robot would stop working if its publisher deleted a component.
 */
function takeOverComponents(
  wholeState: State,
  workspaceId: string,
  { robotId, snapshot }: RobotVersion,
): void {
  const publisherWorkspace = wholeState.robots.get(robotId).workspaceId
  if (publisherWorkspace === workspaceId) return
  const publisher = limitToWorkspace(wholeState, () => publisherWorkspace)
  for (const { componentId, version } of snapshot.processes.flatMap(componentCallsIn)) {
    const calledVersion = findComponentVersion(publisher, componentId, version)
    if (!calledVersion) continue
    const id = [workspaceId, componentId, version].join('-')
    wholeState.obtainedComponents.put({ ...calledVersion, id, workspaceId })
  }
}

/**
 * Copies a published version of a shared robot to a user's copy of this robot. The version keeps its number,
 * and the user's copy runs this version from now on.
 */
export function copyVersionToRobot(wholeState: State, robotId: string, source: RobotVersion): void {
  const { version, createTime, description } = source
  wholeState.robotVersions.removeWhere((row) => row.robotId === robotId && row.version === version)
  const snapshot = copySnapshotForRobot(robotId, source.snapshot)
  wholeState.robotVersions.add({ robotId, version, createTime, description, snapshot })
  const { origin, workspaceId } = wholeState.robots.change(robotId, {
    enabledVersion: version,
    updateTime: currentTime(),
  })
  takeOverComponents(wholeState, workspaceId, source)
  // If the user may edit the robot, don't replace its current content, because the user may have changed it.
  if (!origin?.isEditable) replaceRobotDraft(wholeState, robotId, snapshot)
}
