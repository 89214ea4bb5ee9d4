/*
 * Checks robot names and keeps the copies of a name in tasks equal to the robot's own.
 */
import { assertNameNotBlank, assertNameNotTaken } from '../../base/names'
import { currentTime } from '../../base/time'
import { getEditableRobots } from '../../state/robots'
import type { State } from '../../state/state'

export function requireValidRobotName(state: State, name: string, renamedRobotId?: string): string {
  assertNameNotBlank(name)
  assertNameNotTaken(name, getEditableRobots(state), renamedRobotId)
  return name
}

/** Renames a robot, and updates its name in all tasks that contain it. */
export function renameRobot(state: State, robotId: string, name: string): void {
  // The name is checked while this argument is evaluated, so an invalid one throws before the
  // robot or a task changes.
  state.robots.change(robotId, {
    name: requireValidRobotName(state, name, robotId),
    updateTime: currentTime(),
  })
  for (const { id, robots } of state.tasks.all()) {
    // Tasks without this robot aren't written at all.
    if (!robots.some((robot) => robot.robotId === robotId)) continue
    const renamed = robots.map((robot) => (robot.robotId === robotId ? { ...robot, robotName: name } : robot))
    state.tasks.change(id, { robots: renamed })
  }
}
