import { currentTime } from '../base/time'
import { findComponentVersion } from './component-versions'
import { replaceDraft, copySnapshotForRobot } from './robot-snapshot'
import type { Process } from './rows/process'
import type { RobotVersion } from './rows/robot-version'
import type { SavedNode } from './saved-flow'
import { type State, limitToWorkspace } from './state'

/**
 * Returns the components that a process uses, with their versions. The versions are read from the flow,
 * because the list `componentUses` may contain a newer version than an atom of the flow.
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
 * Copies the components that an obtained robot uses. The robot then keeps working, even if the publisher
 * changes or deletes these components.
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
 * Copies a version of the publisher's robot to an obtained robot, with the same version number, and enables
 * it.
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
  // Keep an editable draft, because the user may have changed it.
  if (!origin?.isEditable) replaceDraft(wholeState, robotId, snapshot)
}
