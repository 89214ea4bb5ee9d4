import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { refuseTakenName } from '../../base/names'
import { currentTime } from '../../base/time'
import { designedRobots } from '../../state/robots'
import type { State } from '../../state/state'

export function checkRobotName(state: State, name: string, ownId?: string): string {
  if (!name.trim()) throw new Failure(t('名称不能只包含空格', 'A name needs more than blanks'))
  refuseTakenName(name, designedRobots(state), ownId)
  return name
}

/** Tasks show the names of their robots, and so learn of it. */
export function renameRobot(state: State, robotId: string, name: string): void {
  state.robots.change(robotId, { name: checkRobotName(state, name, robotId), updateTime: currentTime() })
  for (const { id, robots } of state.tasks.all()) {
    if (!robots.some((robot) => robot.robotId === robotId)) continue
    const renamed = robots.map((robot) => (robot.robotId === robotId ? { ...robot, robotName: name } : robot))
    state.tasks.change(id, { robots: renamed })
  }
}
