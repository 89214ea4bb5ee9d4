import { currentTime } from '../base/time'
import { componentVersionOf } from './component-versions'
import { replaceDraft, snapshotFor } from './robot-snapshot'
import type { Process } from './rows/process'
import type { RobotVersion } from './rows/robot-version'
import type { SavedNode } from './saved-flow'
import { type State, withinWorkspace } from './state'

/** Read from the flow, not from the list of uses: an atom may have stayed on an older version. */
function componentCallsIn({ json }: Process) {
  const flow = JSON.parse(json)
  const nodes: (Partial<SavedNode> | null)[] = Array.isArray(flow) ? flow : []
  return nodes.flatMap((node) => {
    const componentId = /^Code\.Component\.(\w+)/.exec(node?.key ?? '')?.[1]
    return componentId ? [{ componentId, version: Number(node?.version) }] : []
  })
}

/** Copies, so that the robot goes on working whatever its publisher does to the components later. */
function takeOverComponents(
  wholeState: State,
  workspaceId: string,
  { robotId, snapshot }: RobotVersion,
): void {
  const publisherWorkspace = wholeState.robots.get(robotId).workspaceId
  if (publisherWorkspace === workspaceId) return
  const publisher = withinWorkspace(wholeState, () => publisherWorkspace)
  for (const { componentId, version } of snapshot.processes.flatMap(componentCallsIn)) {
    const called = componentVersionOf(publisher, componentId, version)
    if (!called) continue
    const id = [workspaceId, componentId, version].join('-')
    wholeState.obtainedComponents.put({ ...called, id, workspaceId })
  }
}

/** Gives an obtained robot a copy of its publisher's version, under the same number, and enables it. */
export function takeOverVersion(wholeState: State, robotId: string, source: RobotVersion): void {
  const { version, createTime, description } = source
  wholeState.robotVersions.removeWhere((row) => row.robotId === robotId && row.version === version)
  const snapshot = snapshotFor(robotId, source.snapshot)
  wholeState.robotVersions.add({ robotId, version, createTime, description, snapshot })
  const { origin, workspaceId } = wholeState.robots.change(robotId, {
    enabledVersion: version,
    updateTime: currentTime(),
  })
  takeOverComponents(wholeState, workspaceId, source)
  // A draft that the user may have edited stays.
  if (!origin?.isEditable) replaceDraft(wholeState, robotId, snapshot)
}
