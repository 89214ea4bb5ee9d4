import { matchesSearchText } from '../../base/matches-search-text'
import { assertNameNotTaken } from '../../base/names'
import type { Row } from '../../base/table'
import { currentTime } from '../../base/time'
import { type Arguments, createInvalidRequestError } from '../../http/arguments'
import { selectPage } from '../../http/select-page'
import { getVersionParameters, getRobotVersion } from '../../state/robot-versions'
import { getRunnableRobots } from '../../state/robots'
import { INPUT } from '../../state/rows/parameter'
import type { Robot } from '../../state/rows/robot'
import type { Task, TaskRobot } from '../../state/rows/task'
import type { State } from '../../state/state'
import type { ConsoleRequestGroup } from '../console-request-group'

const MAX_RETRIES = 99

/**
 * Returns the properties of a robot that are stored in a task, such as its name. The version is the enabled
 * one, because tasks run this version.
 */
function describeRobot(state: State, { id, name }: Row<Robot>) {
  const enabled = getRobotVersion(state, id)
  const haveParam = getVersionParameters(enabled).some(({ varDirection }) => varDirection === INPUT)
  return { robotId: id, robotName: name, robotVersion: String(enabled.version), haveParam }
}

/**
 * Returns a robot of a task with its current name and version, because they may have changed since the task
 * was saved.
 */
function updateTaskRobot(state: State, entry: TaskRobot): TaskRobot {
  const robot = getRunnableRobots(state).find(({ id }) => id === entry.robotId)
  return { ...entry, ...(robot && describeRobot(state, robot)) }
}

function readTaskRobot(args: Arguments): TaskRobot {
  return {
    robotId: args.text('robotId'),
    robotName: args.optionalText('robotName'),
    robotVersion: args.optionalText('robotVersion'),
    haveParam: args.isTrue('haveParam'),
    paramJson: args.optionalText('paramJson'),
  }
}

function readSwitch(args: Arguments, name: string): 0 | 1 {
  return args.optionalText(name) === '1' ? 1 : 0
}

function readNumber(args: Arguments, name: string): number {
  const number = args.value(name) ?? 0
  if (typeof number !== 'number') throw createInvalidRequestError(`The argument "${name}" is no number.`)
  return number
}

/**
 * Reads the settings of a task from a request. Settings that the sandbox doesn't use are stored unchanged.
 */
function readTask(args: Arguments, { vault }: State): Omit<Task, 'workspaceId' | 'createTime'> {
  return {
    ...args.allExcept('id', 'taskId', 'workspaceId', 'createTime', 'robotInfoList', 'taskJson'),
    name: args.text('name'),
    robots: args.records('robotInfoList').map(readTaskRobot),
    taskType: args.text('taskType'),
    sealedJson: vault.encrypt(args.jsonText('taskJson')),
    exceptional: args.text('exceptional'),
    retryNum: Math.min(readNumber(args, 'retryNum'), MAX_RETRIES),
    enable: readSwitch(args, 'enable'),
    timeout: readNumber(args, 'timeout'),
    queueEnable: readSwitch(args, 'queueEnable'),
  }
}

export const taskRequests: ConsoleRequestGroup = ({ get, post }, { state, session }) => {
  const { tasks, vault } = state
  function toResponse({ id, sealedJson, robots, ...task }: Row<Task>) {
    const robotInfoVoList = robots.map((entry) => updateTaskRobot(state, entry))
    const robotNames = robotInfoVoList.map(({ robotName }) => robotName).join('、')
    return { ...task, taskId: id, taskJson: vault.decrypt(sealedJson), robotInfoVoList, robotNames }
  }

  post('/api/robot/triggerTask/page/list', (args) => {
    const name = args.optionalText('name')
    const found = tasks.where(
      (task) => matchesSearchText(task.name, name) && args.matchesFilter('taskType', task.taskType),
    )
    const { records, total } = selectPage(found.reverse(), args)
    return { records: records.map(toResponse), total }
  })
  get('/api/robot/triggerTask/get', (args) => toResponse(tasks.get(args.text('taskId'))))
  get('/api/robot/triggerTask/isNameCopy', (args) => {
    const name = args.text('name')
    return tasks.all().some((task) => task.name === name)
  })
  get('/api/robot/triggerTask/robotExe/list', (args) =>
    getRunnableRobots(state)
      .filter(({ name }) => matchesSearchText(name, args.optionalText('name')))
      .map((robot) => ({ id: robot.id, ...describeRobot(state, robot), paramJson: '' })),
  )

  post('/api/robot/triggerTask/insert', (args) => {
    assertNameNotTaken(args.text('name'), tasks.all())
    if (!args.records('robotInfoList').every((robot) => robot.isTrue('checked'))) {
      throw createInvalidRequestError('A robot of a new task has not been chosen.')
    }
    tasks.add({ ...readTask(args, state), workspaceId: session().workspaceId, createTime: currentTime() })
  })
  post('/api/robot/triggerTask/update', (args) => {
    const { id } = tasks.get(args.text('taskId'))
    assertNameNotTaken(args.text('name'), tasks.all(), id)
    tasks.change(id, readTask(args, state))
  })
  get('/api/robot/triggerTask/enable', (args) => {
    tasks.change(args.text('taskId'), { enable: readSwitch(args, 'enable') })
  })
  get('/api/robot/triggerTask/delete', (args) => tasks.remove(args.text('taskId')))
}
