import { MAIN_PROCESS } from './requests/processes'
import type { State } from './state'

export interface Robot {
  name: string
}

/** No robot is without its main process. */
export function addRobot({ robots, processes }: State, id: string, name: string, mainProcess = '[]'): void {
  robots.put({ id, name })
  processes.add({ robotId: id, name: MAIN_PROCESS, json: mainProcess })
}
