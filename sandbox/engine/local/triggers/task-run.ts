/*
 * Carries out one task: opens its record, plays its robots in order and closes the record with the
 * resulting status. Each robot reports a result, from which `runRobots` decides whether to retry,
 * go on or end the task. A robot that cannot be loaded or prepared counts as failed, so it follows
 * the same rules as one that fails while running.
 */
import { isJSON } from 'es-toolkit'
import type { Row } from '../../base/table'
import { Arguments } from '../../http/arguments'
import type { Task, TaskRobot } from '../../state/rows/task'
import { type State, limitToWorkspace } from '../../state/state'
import type { Executor } from '../runs/executor'
import { loadRobotToRun } from '../runs/load-robot-to-run'
import { closeRunRecord, openRunRecord } from '../runs/run-record'
import { closeTaskRecord, openTaskRecord } from './task-record'

/**
 * Returns the values that the user has set in a task for the parameters of a robot, by the names of the
 * parameters.
 */
function valuesOf({ paramJson }: TaskRobot): Record<string, string> {
  // Missing or unreadable JSON gives `false` here and thus no values. If a name occurs twice, the
  // later value wins.
  const stored: unknown = isJSON(paramJson) && JSON.parse(paramJson)
  const parameters = Array.isArray(stored) ? stored.map((parameter) => new Arguments(parameter)) : []
  return Object.fromEntries(
    parameters.map((given) => [given.optionalText('varName'), given.optionalText('varValue')]),
  )
}

async function runRobot(state: State, executor: Executor, taskRobot: TaskRobot, taskRecordId: string) {
  const mode = 'CRONTAB'
  try {
    const robot = { ...loadRobotToRun(state, taskRobot.robotId, mode), values: valuesOf(taskRobot) }
    return executor.play(executor.prepare({ state, robot, mode, language: executor.language, taskRecordId }))
  } catch (error) {
    console.error(`The robot ${taskRobot.robotId} cannot start. ${error}`)
    const { workspaceId } = state.taskRecords.get(taskRecordId)
    // The robot may no longer exist, so its name and version come from the copy in the task. The
    // failed attempt still appears in the history this way.
    const missingRobot = {
      id: taskRobot.robotId,
      workspaceId,
      name: taskRobot.robotName,
      version: taskRobot.robotVersion,
    }
    closeRunRecord(state, openRunRecord(state, missingRobot, mode, taskRecordId), 'robotFail')
    return 'robotFail'
  }
}

async function runRobots(state: State, executor: Executor, task: Task, taskRecordId: string) {
  // `exceptional` combines two choices: `retry_jump` retries first and then skips the robot, while
  // `retry_stop` retries and then ends the task.
  const skipsFailed = task.exceptional.endsWith('jump')
  const retries = task.exceptional.startsWith('retry') ? task.retryNum : 0
  for (const robot of task.robots) {
    let result = await runRobot(state, executor, robot, taskRecordId)
    // Retries come on top of the first attempt, so `retryNum` 2 allows three attempts. A cancelled
    // robot is not retried.
    for (let retry = 0; result === 'robotFail' && retry < retries; retry++) {
      result = await runRobot(state, executor, robot, taskRecordId)
    }
    if (result === 'robotCancel') return 'cancel'
    if (result === 'robotFail' && !skipsFailed) return 'exe_error'
  }
  return 'success'
}

/**
 * Runs all robots of a task, one after another. The robots use the data of the task's workspace, even if the
 * user switches to another workspace.
 */
export async function runTask(wholeState: State, executor: Executor, task: Row<Task>): Promise<void> {
  const state = limitToWorkspace(wholeState, () => task.workspaceId)
  const { id } = openTaskRecord(state, task)
  // Stops the robot that is running when the limit is reached. Its result `robotCancel` then ends
  // the task as `cancel`. Without a limit, no timer is set.
  const timer = task.timeout && setTimeout(() => executor.run?.stop(), task.timeout * 60_000)
  const status = await runRobots(state, executor, task, id)
  // A timer left over would later stop a run that does not belong to this task.
  clearTimeout(timer)
  closeTaskRecord(state, id, status)
}
