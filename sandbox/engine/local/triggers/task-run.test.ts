/*
 * Runs tasks through the HTTP interface of a test engine and checks their records, the queue and a
 * restart. Most tests use a robot that keeps running until a file appears, so they can look at a
 * busy engine without depending on timing. The tests share one engine and its records; before each
 * of them, the queue settings are reset and unfinished runs are brought to an end.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { clientOf } from '../../client-of'
import { node, parameter, variable } from '../../samples/flow-builder'
import { SAMPLE_ROBOT_ID } from '../../samples/sample-workspace'
import { publishDraft } from '../../state/robot-versions'
import { startTestEngine } from '../../test-engine'
import { followRun, startRun, storeRobot } from '../../test-robots'

const engine = await startTestEngine()

/** The robot below runs until this file exists. */
const endFile = join(engine.workFolder, 'go-ahead')
/**
 * Looks for the file in an endless loop, pausing 0.02 seconds between attempts, and leaves the
 * loop once the file is there.
 */
const { robotId } = await storeRobot(engine, '等候', [
  node('Code.While', { args1: 1, condition: 'true' }),
  node('File.file_exist', { file_path: endFile }),
  node('Code.Break'),
  node('Code.IfEnd'),
  node('Common.wait', { seconds: 0.02 }),
  node('Code.ForEnd'),
])
// Tasks run the published version of a robot, so the draft alone would not be enough.
publishDraft(engine.wholeState, robotId)

const robot = { robotId, robotName: '等候', checked: true }
/**
 * No robot with this id is stored, so every attempt to load it fails.
 */
const deletedRobot = { robotId: 'lost', robotName: '已删除', checked: true }

interface TaskRecord {
  taskExecuteId: string
  taskName: string
  count: number
  taskStartTime: string
  taskEndTime: string
  taskExecuteStatus: string
  robotExecuteRecordList: { robotName: string; result: string }[]
}

interface Queue {
  current_tasks: { unique_id: string; trigger_name: string; enqueue_time: string; expire_time: string }[]
  pagination: { total: number }
}

const getTaskRecords = (query: object, from: Pick<typeof engine, 'post'> = engine) =>
  from.post<{ records: TaskRecord[]; total: number }>('/api/robot/task-execute/list', query)
const getQueue = (query = {}) => engine.get<Queue>('/trigger/task/queue/status', query)
const getNamesOfWaitingTasks = async () =>
  (await getQueue()).current_tasks.map((waitingRun) => waitingRun.trigger_name)
const startTask = (taskId: string) => engine.post('/trigger/task/run', { task_id: taskId })
/**
 * Settings that are not given return to their defaults, so a call also undoes the changes of the
 * call before it.
 */
const configureQueue = (changes: object) =>
  engine.post('/trigger/task/queue/config', {
    max_length: 500,
    max_wait_minutes: 0,
    deduplicate: false,
    ...changes,
  })

/**
 * Creates a task that may wait in the queue and stops at the first failed robot, unless `details`
 * says otherwise. The id is looked up by name afterwards, so each task in these tests needs a name
 * of its own.
 */
async function addTask(name: string, details = {}): Promise<string> {
  const defaults = { taskType: 'manual', taskJson: '{}', exceptional: 'stop', enable: 1, queueEnable: 1 }
  const task = { ...defaults, robotInfoList: [robot], name, ...details }
  await engine.post('/api/robot/triggerTask/insert', task)
  const list = await engine.post<{ records: { taskId: string }[] }>('/api/robot/triggerTask/page/list', {
    name,
  })
  return list.records[0]!.taskId
}

/**
 * Lets the blocked robots end and waits until nothing is queued or running. The file has to stay
 * until then, because robots started from the queue look for it too. It is deleted at the end so
 * that robots of the next test block again.
 */
async function waitUntilIdle(): Promise<void> {
  writeFileSync(endFile, '')
  await vi.waitFor(
    async () => {
      expect(await getNamesOfWaitingTasks()).toEqual([])
      expect(await engine.post('/scheduler/executor/status', {})).toEqual({ running: false })
    },
    { timeout: 10_000 },
  )
  rmSync(endFile)
}

beforeEach(async () => {
  await configureQueue({})
  await waitUntilIdle()
})

// The deleted robot stands between two working ones, so the results show whether the task goes on
// after a failure. With `retry_stop` and two retries it fails three times, once plus two retries.
// With plain `stop`, `retryNum` has no effect, and zero retries leave a single failure.
test.each([
  [{ exceptional: 'stop', retryNum: 2 }, 'exe_error', ['robotSuccess', 'robotFail'], '中止'],
  [{ exceptional: 'jump' }, 'success', ['robotSuccess', 'robotFail', 'robotSuccess'], '跳过'],
  [
    { exceptional: 'retry_stop', retryNum: 2 },
    'exe_error',
    ['robotSuccess', 'robotFail', 'robotFail', 'robotFail'],
    '重试两次',
  ],
  [
    { exceptional: 'retry_jump', retryNum: 0 },
    'success',
    ['robotSuccess', 'robotFail', 'robotSuccess'],
    '重试零次',
  ],
])(
  'if a robot of a scheduled task with the settings %j fails, the task ends with the status %s',
  async (details, status, results, name) => {
    // Keeps the expected messages about the robot that cannot start out of the test output.
    vi.spyOn(console, 'error').mockReturnValue()
    await startTask(await addTask(name, { ...details, robotInfoList: [robot, deletedRobot, robot] }))
    // The first robot is still waiting for the file, so the record must be open at this point.
    const started = await getTaskRecords({ taskName: name })
    expect(started.records).toMatchObject([{ taskExecuteStatus: 'executing', taskEndTime: '' }])
    // A run that the user starts directly is refused while a task is running.
    await expect(engine.post('/scheduler/executor/run', { project_id: SAMPLE_ROBOT_ID })).rejects.toThrow(
      '已有应用正在运行',
    )
    await waitUntilIdle()
    const { records } = await getTaskRecords({ taskName: name })
    expect(records).toMatchObject([{ count: 1, taskExecuteStatus: status }])
    expect(records[0]?.taskEndTime).not.toBe('')
    expect(records[0]?.robotExecuteRecordList.map(({ result }) => result)).toEqual(results)
  },
)

test('if a scheduled task exceeds its time limit, the running robot and the task are cancelled', async () => {
  // The limit is given in minutes, so 0.001 means 60 milliseconds. The file does not exist, so
  // only the time limit can end the robot.
  await startTask(
    await addTask('超时', { exceptional: 'jump', timeout: 0.001, robotInfoList: [robot, robot] }),
  )
  // The list has to match in length as well, so the second robot must not have run. `jump` skips
  // failed robots but does not continue after a cancelled one.
  const stopped = { taskExecuteStatus: 'cancel', robotExecuteRecordList: [{ result: 'robotCancel' }] }
  await vi.waitFor(
    async () => expect((await getTaskRecords({ taskName: '超时' })).records).toMatchObject([stopped]),
    10_000,
  )
})

test('a scheduled task runs the published version of a robot, not the changed draft', async () => {
  const file = join(engine.workFolder, 'written')
  const askingRobot = await storeRobot(engine, '提问', [
    node('Dialog.input_box', { answer: 'reply' }),
    node('File.write_text', { file_path: file, content: [parameter('word'), variable('reply')] }),
  ])
  await askingRobot.addParameter('word', { varValue: 'default' })
  publishDraft(engine.wholeState, askingRobot.robotId)
  // Empties the draft after publishing. If the task ran the draft, no dialog would open and no
  // file would be written.
  await askingRobot.save([])
  // The value is itself a JSON text inside the JSON list. It has to replace the default of the
  // parameter, so the file must begin with `given`.
  const paramJson = JSON.stringify([{ varName: 'word', varValue: '[{"type":"other","value":"given"}]' }])
  await startTask(
    await addTask('参数', {
      robotInfoList: [{ robotId: askingRobot.robotId, robotName: '提问', paramJson, checked: true }],
    }),
  )
  // The robot opens a dialog and waits for an answer. Other events give `false` or `undefined`,
  // which `find(Boolean)` passes over until an event with the address of the run arrives.
  const address = await vi.waitUntil(
    () =>
      engine.events.map((event) => event.type === 'sub_window' && event.msg.params?.run_socket).find(Boolean),
    10_000,
  )
  await followRun(address).answer({ answer: ' and answered' })
  await waitUntilIdle()
  expect(readFileSync(file, 'utf8')).toBe('given and answered')
  expect((await getTaskRecords({ taskName: '参数' })).records).toMatchObject([
    { taskExecuteStatus: 'success' },
  ])
})

test('a scheduled task waits in the queue until the running robot has ended', async () => {
  const [first, second, third] = [await addTask('甲'), await addTask('乙'), await addTask('丙')]
  // This run belongs to no task, so it occupies the engine without adding a task record, and all
  // three tasks have to wait.
  await startRun(engine, robotId)
  // The starting order differs from the order of creation, to show that the queue follows the
  // former.
  for (const id of [first, third, second]) await startTask(id)
  expect(await getNamesOfWaitingTasks()).toEqual(['甲', '丙', '乙'])
  // The filter leaves one entry, yet its place stays 2 because places refer to the whole queue.
  const found = await getQueue({ name: '丙', taskType: 'manual', pageNo: '1', pageSize: '15' })
  expect(found).toMatchObject({
    current_tasks: [{ status_index: 2, callback_project_ids: [{ robotName: '等候' }] }],
    pagination: { total: 1 },
  })
  await engine.post('/trigger/task/queue/remove', { unique_id: [found.current_tasks[0]?.unique_id] })

  await waitUntilIdle()
  // Earlier tests have left records as well, so only the last two count here. The removed task
  // must not be among them.
  const { records } = await getTaskRecords({ sortBy: 'taskStartTime', sortType: 'asc' })
  expect(records.slice(-2).map(({ taskName }) => taskName)).toEqual(['甲', '乙'])
  // The times are texts from the largest unit to the smallest, so comparing them as texts compares
  // the times.
  expect(records.at(-1)!.taskStartTime >= records.at(-2)!.taskEndTime).toBe(true)
})

test('a scheduled task is not run if the task queue is full or if the task has waited too long', async () => {
  const task = await addTask('排队')
  const taskWithoutQueue = await addTask('不排队', { queueEnable: 0 })
  // The engine is idle, so this task starts at once and blocks the engine for the starts below.
  await startTask(task)
  await expect(startTask(taskWithoutQueue)).rejects.toThrow('已有应用正在运行')
  await configureQueue({ deduplicate: true })
  await expect(startTask(task)).rejects.toThrow('该任务尚未执行完')
  // This also turns `deduplicate` off again, so the same task may now wait. It fills the only
  // place, and the next start is refused.
  await configureQueue({ max_length: 1, max_wait_minutes: 5 })
  await startTask(task)
  await expect(startTask(task)).rejects.toThrow('任务队列已满')
  // The newest record comes first. The start rejected as a duplicate is missing here, because that
  // check throws without writing a record.
  expect((await getTaskRecords({ status: 'start_error' })).records.map(({ taskName }) => taskName)).toEqual([
    '排队',
    '不排队',
  ])

  const [waiting] = (await getQueue()).current_tasks
  expect(Date.parse(waiting!.expire_time) - Date.parse(waiting!.enqueue_time)).toBe(5 * 60_000)
  // Moves the clock forward by exactly the waiting limit, which is enough because a run expires as
  // soon as its end time is reached. Only `Date` is replaced, so requests still work.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 60_000 })
  expect(await getNamesOfWaitingTasks()).toEqual([])
  vi.useRealTimers()
})

test('after a restart of the engine, tasks that were waiting in the queue are run', async () => {
  // The first task blocks the engine and is cut off by the restart. The second uses a robot that
  // does not need the file, so it can finish without help.
  const [interruptedTask, waitingTask] = [
    await addTask('中断'),
    await addTask('等待', {
      robotInfoList: [{ robotId: SAMPLE_ROBOT_ID, robotName: '订单汇总', checked: true }],
    }),
  ]
  await startTask(interruptedTask)
  await startTask(waitingTask)
  const restarted = clientOf(await engine.startAgain())
  await vi.waitFor(async () => {
    // The interrupted task is only marked as cancelled and not run again; the waiting one is taken
    // from the queue.
    const { records } = await getTaskRecords({ pageNo: 1, pageSize: 2 }, restarted)
    expect(records).toMatchObject([
      { taskName: '等待', taskExecuteStatus: 'success' },
      { taskName: '中断', taskExecuteStatus: 'cancel', robotExecuteRecordList: [{ result: 'robotCancel' }] },
    ])
  }, 10_000)
})

test('the list of executed tasks can be filtered by date', async () => {
  // Empty dates set no limit. This test relies on the records that the earlier tests have left.
  const { total } = await getTaskRecords({ startDate: '', endDate: '' })
  const [day] = (await getTaskRecords({})).records[0]!.taskStartTime.split(' ')
  expect(total).toBeGreaterThan(0)
  expect((await getTaskRecords({ startDate: `${day} 00:00:00`, endDate: `${day} 23:59:59` })).total).toBe(
    total,
  )
  expect((await getTaskRecords({ startDate: '', endDate: '2020-01-01 23:59:59' })).total).toBe(0)
})
