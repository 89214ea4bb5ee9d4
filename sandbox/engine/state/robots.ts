import type { Row } from '../base/table'
import { MAIN_PROCESS } from './rows/process'
import type { Robot } from './rows/robot'
import type { State } from './state'

/** No robot is without its main process. */
export function addRobot({ robots, processes }: State, robot: Row<Robot>, mainProcess = '[]'): void {
  robots.put(robot)
  processes.add({ robotId: robot.id, name: MAIN_PROCESS, json: mainProcess })
}
