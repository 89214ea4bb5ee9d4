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
const goAhead = join(engine.workFolder, 'go-ahead')
const { robotId } = await storeRobot(engine, '等候', [
  node('Code.While', { args1: 1, condition: 'true' }),
  node('File.file_exist', { file_path: goAhead }),
  node('Code.Break'),
  node('Code.IfEnd'),
  node('Common.wait', { seconds: 0.02 }),
  node('Code.ForEnd'),
])
publishDraft(engine.wholeState, robotId)

const robot = { robotId, robotName: '等候', checked: true }
const lostRobot = { robotId: 'lost', robotName: '已删除', checked: true }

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

const recordsOf = (query: object, from: Pick<typeof engine, 'post'> = engine) =>
  from.post<{ records: TaskRecord[]; total: number }>('/api/robot/task-execute/list', query)
const queue = (query = {}) => engine.get<Queue>('/trigger/task/queue/status', query)
const waitingNames = async () => (await queue()).current_tasks.map((run) => run.trigger_name)
const run = (taskId: string) => engine.post('/trigger/task/run', { task_id: taskId })
const configure = (changes: object) =>
  engine.post('/trigger/task/queue/config', {
    max_length: 500,
    max_wait_minutes: 0,
    deduplicate: false,
    ...changes,
  })

async function addTask(name: string, details = {}): Promise<string> {
  const usual = { taskType: 'manual', taskJson: '{}', exceptional: 'stop', enable: 1, queueEnable: 1 }
  const task = { ...usual, robotInfoList: [robot], name, ...details }
  await engine.post('/api/robot/triggerTask/insert', task)
  const list = await engine.post<{ records: { taskId: string }[] }>('/api/robot/triggerTask/page/list', {
    name,
  })
  return list.records[0]!.taskId
}

async function untilIdle(): Promise<void> {
  writeFileSync(goAhead, '')
  await vi.waitFor(
    async () => {
      expect(await waitingNames()).toEqual([])
      expect(await engine.post('/scheduler/executor/status', {})).toEqual({ running: false })
    },
    { timeout: 10_000 },
  )
  rmSync(goAhead)
}

beforeEach(async () => {
  await configure({})
  await untilIdle()
})

test.each([
  ['中止', { exceptional: 'stop', retryNum: 2 }, 'exe_error', ['robotSuccess', 'robotFail']],
  ['跳过', { exceptional: 'jump' }, 'success', ['robotSuccess', 'robotFail', 'robotSuccess']],
  [
    '重试两次',
    { exceptional: 'retry_stop', retryNum: 2 },
    'exe_error',
    ['robotSuccess', 'robotFail', 'robotFail', 'robotFail'],
  ],
  [
    '重试零次',
    { exceptional: 'retry_jump', retryNum: 0 },
    'success',
    ['robotSuccess', 'robotFail', 'robotSuccess'],
  ],
])(
  'a task runs its robots in turn and records how each has ended: %s',
  async (name, details, status, results) => {
    vi.spyOn(console, 'error').mockReturnValue()
    await run(await addTask(name, { ...details, robotInfoList: [robot, lostRobot, robot] }))
    const started = await recordsOf({ taskName: name })
    expect(started.records).toMatchObject([{ taskExecuteStatus: 'executing', taskEndTime: '' }])
    await expect(engine.post('/scheduler/executor/run', { project_id: SAMPLE_ROBOT_ID })).rejects.toThrow(
      '已有应用正在运行',
    )
    await untilIdle()
    const { records } = await recordsOf({ taskName: name })
    expect(records).toMatchObject([{ count: 1, taskExecuteStatus: status }])
    expect(records[0]?.taskEndTime).not.toBe('')
    expect(records[0]?.robotExecuteRecordList.map(({ result }) => result)).toEqual(results)
  },
)

test('a task that runs out of time is stopped', async () => {
  await run(await addTask('超时', { exceptional: 'jump', timeout: 0.001, robotInfoList: [robot, robot] }))
  const stopped = { taskExecuteStatus: 'cancel', robotExecuteRecordList: [{ result: 'robotCancel' }] }
  await vi.waitFor(
    async () => expect((await recordsOf({ taskName: '超时' })).records).toMatchObject([stopped]),
    10_000,
  )
})

test('a task runs the published version with its own values, and calls the page for a question', async () => {
  const file = join(engine.workFolder, 'written')
  const asking = await storeRobot(engine, '提问', [
    node('Dialog.input_box', { answer: 'reply' }),
    node('File.write_text', { file_path: file, content: [parameter('word'), variable('reply')] }),
  ])
  await asking.addParameter('word', { varValue: 'default' })
  publishDraft(engine.wholeState, asking.robotId)
  await asking.save([])
  const paramJson = JSON.stringify([{ varName: 'word', varValue: '[{"type":"other","value":"given"}]' }])
  await run(
    await addTask('参数', {
      robotInfoList: [{ robotId: asking.robotId, robotName: '提问', paramJson, checked: true }],
    }),
  )
  const address = await vi.waitUntil(
    () =>
      engine.events.map((event) => event.type === 'sub_window' && event.msg.params?.run_socket).find(Boolean),
    10_000,
  )
  await followRun(address).answer({ answer: ' and answered' })
  await untilIdle()
  expect(readFileSync(file, 'utf8')).toBe('given and answered')
  expect((await recordsOf({ taskName: '参数' })).records).toMatchObject([{ taskExecuteStatus: 'success' }])
})

test('what is queued waits for the run before it, whoever has started that, and may be removed', async () => {
  const [first, second, third] = [await addTask('甲'), await addTask('乙'), await addTask('丙')]
  await startRun(engine, robotId)
  for (const id of [first, third, second]) await run(id)
  expect(await waitingNames()).toEqual(['甲', '丙', '乙'])
  const found = await queue({ name: '丙', taskType: 'manual', pageNo: '1', pageSize: '15' })
  expect(found).toMatchObject({
    current_tasks: [{ status_index: 2, callback_project_ids: [{ robotName: '等候' }] }],
    pagination: { total: 1 },
  })
  await engine.post('/trigger/task/queue/remove', { unique_id: [found.current_tasks[0]?.unique_id] })

  await untilIdle()
  const { records } = await recordsOf({ sortBy: 'taskStartTime', sortType: 'asc' })
  expect(records.slice(-2).map(({ taskName }) => taskName)).toEqual(['甲', '乙'])
  expect(records.at(-1)!.taskStartTime >= records.at(-2)!.taskEndTime).toBe(true)
})

test('the queue keeps to its settings', async () => {
  const task = await addTask('排队')
  const impatient = await addTask('不排队', { queueEnable: 0 })
  await run(task)
  await expect(run(impatient)).rejects.toThrow('已有应用正在运行')
  await configure({ deduplicate: true })
  await expect(run(task)).rejects.toThrow('该任务尚未执行完')
  await configure({ max_length: 1, max_wait_minutes: 5 })
  await run(task)
  await expect(run(task)).rejects.toThrow('任务队列已满')
  expect((await recordsOf({ status: 'start_error' })).records.map(({ taskName }) => taskName)).toEqual([
    '排队',
    '不排队',
  ])

  const [waiting] = (await queue()).current_tasks
  expect(Date.parse(waiting!.expire_time) - Date.parse(waiting!.enqueue_time)).toBe(5 * 60_000)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 60_000 })
  expect(await waitingNames()).toEqual([])
  vi.useRealTimers()
})

test('records and waiting runs outlive the engine', async () => {
  const [broken, waiting] = [
    await addTask('中断'),
    await addTask('等待', {
      robotInfoList: [{ robotId: SAMPLE_ROBOT_ID, robotName: '订单汇总', checked: true }],
    }),
  ]
  await run(broken)
  await run(waiting)
  const restarted = clientOf(await engine.startAgain())
  await vi.waitFor(async () => {
    const { records } = await recordsOf({ pageNo: 1, pageSize: 2 }, restarted)
    expect(records).toMatchObject([
      { taskName: '等待', taskExecuteStatus: 'success' },
      { taskName: '中断', taskExecuteStatus: 'cancel', robotExecuteRecordList: [{ result: 'robotCancel' }] },
    ])
  }, 10_000)
})

test('records are found by their day', async () => {
  const { total } = await recordsOf({ startDate: '', endDate: '' })
  const [day] = (await recordsOf({})).records[0]!.taskStartTime.split(' ')
  expect(total).toBeGreaterThan(0)
  expect((await recordsOf({ startDate: `${day} 00:00:00`, endDate: `${day} 23:59:59` })).total).toBe(total)
  expect((await recordsOf({ startDate: '', endDate: '2020-01-01 23:59:59' })).total).toBe(0)
})
