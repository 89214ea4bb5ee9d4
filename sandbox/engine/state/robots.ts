import type { Row } from '../base/table'
import { currentTime } from '../base/time'
import { replaceDraft, snapshotFor } from './robot-snapshot'
import { MAIN_PROCESS } from './rows/process'
import type { Robot } from './rows/robot'
import type { RobotSnapshot } from './rows/robot-snapshot'
import type { State } from './state'

type NewRobot = Pick<Row<Robot>, 'id' | 'workspaceId' | 'name' | 'origin'>

function putRobot({ robots }: State, robot: NewRobot): void {
  robots.put({ ...robot, createTime: currentTime(), updateTime: currentTime(), enabledVersion: 0 })
}

/** No robot is without its main process. */
export function addRobot(state: State, robot: NewRobot, mainProcess = '[]'): void {
  putRobot(state, robot)
  state.processes.add({ robotId: robot.id, name: MAIN_PROCESS, json: mainProcess })
}

/** A robot whose draft is a copy of another's draft or version. */
export function addRobotFrom(state: State, robot: NewRobot, snapshot: RobotSnapshot): void {
  putRobot(state, robot)
  replaceDraft(state, robot.id, snapshotFor(robot.id, snapshot))
}

/** Components are robots too, but have a list and names of their own. */
export function plainRobots({ robots, components }: State): Row<Robot>[] {
  return robots.where(({ id }) => !components.has(id))
}

/** Those in the designer's lists, whose names must differ. A copy in the executor bears the name of its app. */
export function designedRobots(state: State): Row<Robot>[] {
  return plainRobots(state).filter(({ origin }) => origin?.lists.includes('design') ?? true)
}

/** Those that the executor and tasks may run. */
export function runnableRobots(state: State): Row<Robot>[] {
  return plainRobots(state).filter(
    ({ enabledVersion, origin }) => enabledVersion > 0 && (origin?.lists.includes('execute') ?? true),
  )
}
