import { contains } from '../../base/contains'
import { refuseTakenName } from '../../base/names'
import type { Row } from '../../base/table'
import { currentTime } from '../../base/time'
import { type Arguments, malformed } from '../../http/arguments'
import { pageOf } from '../../http/paging'
import { parametersOf, versionOf } from '../../state/robot-versions'
import { runnableRobots } from '../../state/robots'
import { INPUT } from '../../state/rows/parameter'
import type { Robot } from '../../state/rows/robot'
import type { Task, TaskRobot } from '../../state/rows/task'
import type { State } from '../../state/state'
import type { ConsoleFamily } from '../family'

const MOST_RETRIES = 99

/** What a task would run now: the robot's enabled version. */
function offerOf(state: State, { id, name }: Row<Robot>) {
  const enabled = versionOf(state, id)
  const haveParam = parametersOf(enabled).some(({ varDirection }) => varDirection === INPUT)
  return { robotId: id, robotName: name, robotVersion: String(enabled.version), haveParam }
}

/** Since the task was saved, its robot may have got another name or version. */
function upToDate(state: State, entry: TaskRobot): TaskRobot {
  const robot = runnableRobots(state).find(({ id }) => id === entry.robotId)
  return { ...entry, ...(robot && offerOf(state, robot)) }
}

function taskRobotOf(args: Arguments): TaskRobot {
  return {
    robotId: args.text('robotId'),
    robotName: args.optional('robotName'),
    robotVersion: args.optional('robotVersion'),
    haveParam: args.isTrue('haveParam'),
    paramJson: args.optional('paramJson'),
  }
}

function switchOf(args: Arguments, name: string): 0 | 1 {
  return args.optional(name) === '1' ? 1 : 0
}

function numberIn(args: Arguments, name: string): number {
  const number = args.value(name) ?? 0
  if (typeof number !== 'number') throw malformed(`The argument "${name}" is no number.`)
  return number
}

/** A field that nothing here acts on is kept as it came. */
function detailsOf(args: Arguments, { vault }: State): Omit<Task, 'workspaceId' | 'createTime'> {
  return {
    ...args.besides('id', 'taskId', 'workspaceId', 'createTime', 'robotInfoList', 'taskJson'),
    name: args.text('name'),
    robots: args.records('robotInfoList').map(taskRobotOf),
    taskType: args.text('taskType'),
    sealedJson: vault.seal(args.jsonText('taskJson')),
    exceptional: args.text('exceptional'),
    retryNum: Math.min(numberIn(args, 'retryNum'), MOST_RETRIES),
    enable: switchOf(args, 'enable'),
    timeout: numberIn(args, 'timeout'),
    queueEnable: switchOf(args, 'queueEnable'),
  }
}

export const taskRequests: ConsoleFamily = ({ get, post }, { state, session }) => {
  const { tasks, vault } = state
  function recordOf({ id, sealedJson, robots, ...task }: Row<Task>) {
    const robotInfoVoList = robots.map((entry) => upToDate(state, entry))
    const robotNames = robotInfoVoList.map(({ robotName }) => robotName).join('、')
    return { ...task, taskId: id, taskJson: vault.open(sealedJson), robotInfoVoList, robotNames }
  }

  post('/api/robot/triggerTask/page/list', (args) => {
    const name = args.optional('name')
    const found = tasks.where((task) => contains(task.name, name) && args.admits('taskType', task.taskType))
    const { records, total } = pageOf(found.reverse(), args)
    return { records: records.map(recordOf), total }
  })
  get('/api/robot/triggerTask/get', (args) => recordOf(tasks.get(args.text('taskId'))))
  get('/api/robot/triggerTask/isNameCopy', (args) => {
    const name = args.text('name')
    return tasks.all().some((task) => task.name === name)
  })
  get('/api/robot/triggerTask/robotExe/list', (args) =>
    runnableRobots(state)
      .filter(({ name }) => contains(name, args.optional('name')))
      .map((robot) => ({ id: robot.id, ...offerOf(state, robot), paramJson: '' })),
  )

  post('/api/robot/triggerTask/insert', (args) => {
    refuseTakenName(args.text('name'), tasks.all())
    if (!args.records('robotInfoList').every((robot) => robot.isTrue('checked'))) {
      throw malformed('A robot of a new task has not been chosen.')
    }
    tasks.add({ ...detailsOf(args, state), workspaceId: session().workspaceId, createTime: currentTime() })
  })
  post('/api/robot/triggerTask/update', (args) => {
    const { id } = tasks.get(args.text('taskId'))
    refuseTakenName(args.text('name'), tasks.all(), id)
    tasks.change(id, detailsOf(args, state))
  })
  get('/api/robot/triggerTask/enable', (args) => {
    tasks.change(args.text('taskId'), { enable: switchOf(args, 'enable') })
  })
  get('/api/robot/triggerTask/delete', (args) => tasks.remove(args.text('taskId')))
}
