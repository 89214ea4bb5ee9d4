import type { Row } from '../base/table'
import { currentTime } from '../base/time'
import { replaceRobotDraft, copySnapshotForRobot } from './robot-snapshot'
import { MAIN_PROCESS } from './rows/process'
import type { Robot } from './rows/robot'
import type { RobotSnapshot } from './rows/robot-snapshot'
import type { State } from './state'

type NewRobot = Pick<Row<Robot>, 'id' | 'workspaceId' | 'name' | 'origin'>

function putRobot({ robots }: State, robot: NewRobot): void {
  robots.put({ ...robot, createTime: currentTime(), updateTime: currentTime(), enabledVersion: 0 })
}

/**
 * Adds a robot with a main flow, because every robot needs one. By default, this flow contains no actions.
 */
export function addRobot(state: State, robot: NewRobot, mainFlow = '[]'): void {
  putRobot(state, robot)
  state.processes.add({ robotId: robot.id, name: MAIN_PROCESS, json: mainFlow })
}

/**
 * Adds a robot whose flows, elements and other parts are copied from `snapshot`, the content of another
 * robot.
 */
export function addRobotCopy(state: State, robot: NewRobot, snapshot: RobotSnapshot): void {
  putRobot(state, robot)
  replaceRobotDraft(state, robot.id, copySnapshotForRobot(robot.id, snapshot))
}

/**
 * Returns all robots, but not the reusable components, which are stored in the same table. The client
 * displays components in a list of their own.
 */
export function getRobotsWithoutComponents({ robots, components }: State): Row<Robot>[] {
  return robots.where(({ id }) => !components.has(id))
}

/** Returns the robots in the list of robots to edit. Each name may occur only once in this list. */
export function getEditableRobots(state: State): Row<Robot>[] {
  return getRobotsWithoutComponents(state).filter(({ origin }) => origin?.lists.includes('design') ?? true)
}

/** Returns the robots that the user can run from the list of published robots, or by a scheduled task. */
export function getRunnableRobots(state: State): Row<Robot>[] {
  return getRobotsWithoutComponents(state).filter(
    ({ enabledVersion, origin }) => enabledVersion > 0 && (origin?.lists.includes('execute') ?? true),
  )
}
