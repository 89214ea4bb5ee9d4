import dayjs from 'dayjs'
import type { Row } from '../../base/table'
import { currentTime } from '../../base/time'
import type { RobotRecord } from '../../state/rows/robot-record'
import type { Task, TaskRobot } from '../../state/rows/task'
import { type State, withinWorkspace } from '../../state/state'
import type { Executor } from '../runs/executor'
import { flowOf } from '../runs/flow'
import { Run } from '../runs/run'
import { closeTaskRecord, openTaskRecord } from './task-record'

async function playRobot(state: State, executor: Executor, robotId: string): Promise<RobotRecord['result']> {
  try {
    const run = new Run(robotId, flowOf(state, robotId))
    await executor.play(run)
    return run.isStopped ? 'robotCancel' : 'robotSuccess'
  } catch (error) {
    console.error(`The robot ${robotId} has failed. ${error}`)
    return 'robotFail'
  }
}

async function runRobot(state: State, executor: Executor, robot: TaskRobot, taskRecordId: string) {
  const { robotId, robotName, robotVersion } = robot
  const start = dayjs()
  const { id } = state.robotRecords.add({
    taskRecordId,
    robotId,
    robotName,
    robotVersion,
    startTime: currentTime(),
    endTime: '',
    executeTime: 0,
    result: 'robotExecute',
  })
  const result = await playRobot(state, executor, robotId)
  const executeTime = dayjs().diff(start, 'second')
  state.robotRecords.change(id, { endTime: currentTime(), executeTime, result })
  return result
}

async function runRobots(state: State, executor: Executor, task: Task, taskRecordId: string) {
  // A robot only fails here when it no longer exists, which no retry mends.
  const skipsFailed = task.exceptional.endsWith('jump')
  for (const robot of task.robots) {
    const result = await runRobot(state, executor, robot, taskRecordId)
    if (result === 'robotCancel') return 'cancel'
    if (result === 'robotFail' && !skipsFailed) return 'exe_error'
  }
  return 'success'
}

/** Runs the task's robots one after another, in the task's workspace wherever the user goes meanwhile. */
export async function runTask(wholeState: State, executor: Executor, task: Row<Task>): Promise<void> {
  const state = withinWorkspace(wholeState, () => task.workspaceId)
  const { id } = openTaskRecord(state, task)
  const limit = task.timeout && setTimeout(() => executor.run?.stop(), task.timeout * 60_000)
  const status = await runRobots(state, executor, task, id)
  clearTimeout(limit)
  closeTaskRecord(state, id, status)
}
