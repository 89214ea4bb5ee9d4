import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import type { State } from '../../state/state'

type RobotList = 'design' | 'execute'

const Situation = { alone: 1, inExecutor: 2, inTasks: 3 }

const tasksWith = ({ tasks }: State, robotId: string) =>
  tasks.where(({ robots }) => robots.some((robot) => robot.robotId === robotId))

/**
 * Returns what the user has to know before deleting a robot: whether the robot is also in the list of
 * published robots, and which tasks run it.
 */
export function getRobotDeletionWarning(state: State, list: RobotList, args: Arguments) {
  const { id: robotId, enabledVersion } = state.robots.get(args.text('robotId'))
  const taskReferInfoList = tasksWith(state, robotId).map(({ id, name, robots }) => ({
    taskId: id,
    taskName: name,
    robotNames: robots.map(({ robotName }) => robotName),
    highIndex: robots.flatMap((robot, index) => (robot.robotId === robotId ? [index] : [])),
  }))
  const withoutTasks = list === 'design' && enabledVersion ? Situation.inExecutor : Situation.alone
  return {
    robotId,
    taskReferInfoList,
    situation: taskReferInfoList.length ? Situation.inTasks : withoutTasks,
  }
}

/**
 * Removes a robot from all tasks, and deletes tasks that contain no other robot. The request contains the ids
 * of the tasks about which the user was warned (`taskIds`). Throws an error if another task runs the robot
 * too.
 */
export function removeRobotFromTasks(state: State, robotId: string, args: Arguments): void {
  const acceptedIds = args.optionalText('taskIds').split(',')
  const tasks = tasksWith(state, robotId)
  if (tasks.some(({ id }) => !acceptedIds.includes(id))) {
    throw new Failure(
      t('该应用又被其他计划任务引用，请重试', 'Another task uses this application now. Please try again.'),
    )
  }
  for (const { id, robots } of tasks) {
    const others = robots.filter((robot) => robot.robotId !== robotId)
    if (others.length) state.tasks.change(id, { robots: others })
    else state.tasks.remove(id)
  }
}
