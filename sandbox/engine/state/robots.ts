import type { Row } from '../base/table'
import { currentTime } from '../base/time'
import { replaceDraft, copySnapshotForRobot } from './robot-snapshot'
import { MAIN_PROCESS } from './rows/process'
import type { Robot } from './rows/robot'
import type { RobotSnapshot } from './rows/robot-snapshot'
import type { State } from './state'

type NewRobot = Pick<Row<Robot>, 'id' | 'workspaceId' | 'name' | 'origin'>

function putRobot({ robots }: State, robot: NewRobot): void {
  robots.put({ ...robot, createTime: currentTime(), updateTime: currentTime(), enabledVersion: 0 })
}

/** Adds a robot with a main process, because every robot needs one. */
export function addRobot(state: State, robot: NewRobot, mainProcess = '[]'): void {
  putRobot(state, robot)
  state.processes.add({ robotId: robot.id, name: MAIN_PROCESS, json: mainProcess })
}

/** Adds a robot whose draft is a copy of another robot's draft or version. */
export function addRobotCopy(state: State, robot: NewRobot, snapshot: RobotSnapshot): void {
  putRobot(state, robot)
  replaceDraft(state, robot.id, copySnapshotForRobot(robot.id, snapshot))
}

/**
 * Returns all robots except for components. Components are stored as robots too, but have their own list, and
 * their names may be the same as those of robots.
 */
export function getRobotsWithoutComponents({ robots, components }: State): Row<Robot>[] {
  return robots.where(({ id }) => !components.has(id))
}

/**
 * Returns the robots in the designer, whose names must differ. Copies of apps in the executor aren't
 * included, because they keep the name of the app.
 */
export function getDesignerRobots(state: State): Row<Robot>[] {
  return getRobotsWithoutComponents(state).filter(({ origin }) => origin?.lists.includes('design') ?? true)
}

/** Returns the robots that can be run from the executor and by tasks. */
export function getRunnableRobots(state: State): Row<Robot>[] {
  return getRobotsWithoutComponents(state).filter(
    ({ enabledVersion, origin }) => enabledVersion > 0 && (origin?.lists.includes('execute') ?? true),
  )
}
