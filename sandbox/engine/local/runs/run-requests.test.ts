/*
 * Runs robots on a real test engine and checks what a run leaves behind and sends: run records,
 * logs, data tables, events and the messages to the page. The tests share one engine, so records
 * and events pile up from test to test, and helpers that look at the latest entry depend on the
 * order of the tests. A second run is refused while one is active, so a test has to end or stop
 * its run before the next one can start. Waiting is done by polling or by reading the messages of
 * a run up to a certain one.
 */
import { once } from 'node:events'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { read, utils } from '@e965/xlsx'
import { expect, test, vi } from 'vitest'
import type { RunEvent } from '../../../../common/run-protocol'
import { node, print, python, variable } from '../../samples/flow-builder'
import { SAMPLE_ROBOT_ID } from '../../samples/sample-workspace'
import type { SavedNode } from '../../state/saved-flow'
import { startTestEngine } from '../../test-engine'
import { followRun, startRun, storeRobot } from '../../test-robots'

const engine = await startTestEngine()
const { robots, robotRecords } = engine.wholeState

const getSampleRobotId = (name: string) => robots.find((robot) => robot.name === name)!.id
/**
 * The record of the run that was started last, whether or not it has ended. Its id has to be saved
 * before another run starts.
 */
const getLastRunRecord = () => robotRecords.all().at(-1)!
const stop = (robotId: string) => engine.post('/scheduler/executor/stop', { project_id: robotId })
const createEndlessLoop = (...body: SavedNode[]) => [
  node('Code.While', { args1: 1, condition: 'true' }),
  ...body,
  node('Code.ForEnd'),
]
const isDebuggerStop = ({ data }: RunEvent) => data.debug_data?.is_break
/**
 * Repeats the check until it no longer throws, for at most 10 seconds.
 */
const eventually = (check: () => unknown) => vi.waitFor(check, { timeout: 10_000 })
const getLogReports = () => engine.events.flatMap((event) => (event.type === 'log_report' ? [event.msg] : []))
/**
 * The log path contains the id of the run record, so a report left over from an earlier run
 * doesn't satisfy this check.
 */
const waitForLogReport = () =>
  eventually(() => expect(getLogReports().at(-1)?.log_path).toContain(getLastRunRecord().id))
const readFile = (path: string) => engine.steer('/scheduler/file/read', { path })

test('after a run, a run record, a log and an Excel file with the data table are stored', async () => {
  const robotId = getSampleRobotId('存款计划')
  await expect(startRun(engine, robotId, { open_virtual_desk: true })).rejects.toThrow('真实引擎')
  // The value of `exec_position` is stored as the mode of the record.
  const run = await startRun(engine, robotId, { exec_position: 'PROJECT_LIST' })
  expect(getLastRunRecord()).toMatchObject({ robotId, mode: 'PROJECT_LIST', result: 'robotExecute' })
  // The first run is still waiting for its answer here, so it blocks a second one.
  await expect(startRun(engine, robotId)).rejects.toThrow('已有应用正在运行')
  await run.answer({ answer: '10.5' })
  expect((await run.end()).data.status).toBe('task_end')
  await waitForLogReport()
  // The exact list can only be compared because this is the first test. Later, the shared engine
  // has also collected the events of other runs.
  expect(engine.events.map(({ type }) => type)).toEqual(['sub_window', 'executor_end', 'log_report'])

  const { log_path, data_table_path } = getLogReports()[0]!
  expect(getLastRunRecord()).toMatchObject({ result: 'robotSuccess', dataTablePath: data_table_path })
  const lines = (await (await readFile(log_path)).text())
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line))
  // The last line of the log tells how the run ended, so the last printed text is one line before
  // it. The answer 10.5, saved for 12 months, gives 126.
  expect(lines.at(-2).data).toMatchObject({
    line: 10,
    process: '主流程',
    msg_str: expect.stringContaining('126 元'),
  })
  expect(
    JSON.parse(await engine.post('/api/robot/robot-record/log', { executeId: getLastRunRecord().id })),
  ).toEqual(lines)
  // 13 rows are one header and 12 months, so index 12 is December.
  const sheet = read(await (await readFile(data_table_path)).arrayBuffer()).Sheets.Sheet1!
  const rows = utils.sheet_to_json(sheet, { header: 1 })
  expect([rows.length, rows[0], rows[12]]).toEqual([13, ['月份', '累计存款'], ['12月', 126]])
  expect(await engine.post('/scheduler/datatable/open', { project_id: robotId })).toMatchObject({
    sheets: [{ data: rows }],
  })

  // If a page opens this stream only after the run has ended, the page is also informed that the run has
  // changed the data table.
  const stream = (await fetch(engine.url('/scheduler/datatable/stream', { project_id: robotId }))).body!
  // A message can be split between two chunks, so the chunks are joined before the search. Leaving
  // the loop also cancels the stream, which therefore doesn't have to end by itself.
  let heard = ''
  for await (const text of stream.pipeThrough(new TextDecoderStream())) {
    if ((heard += text).includes('file_changed')) break
  }
})

test.each([
  ['订单汇总', ['2026-01 的订单合计 2240.5 元']],
  ['报销核算', ['张敏 可报销 288 元', '李强 需要主管审批：超过单笔上限 2000 元', '王芳 可报销 79.65 元']],
])('the run of the sample robot %s succeeds and prints %j', async (name, printed) => {
  const run = await startRun(engine, getSampleRobotId(name))
  await run.end()
  expect([run.printed(), getLastRunRecord().result]).toEqual([printed, 'robotSuccess'])
})

test('a page that connects after the end of a run still receives all messages of the run', async () => {
  // Starts the run without following it, so its messages are kept until a page connects.
  const { addr } = await engine.post<{ addr: string }>('/scheduler/executor/run', {
    project_id: SAMPLE_ROBOT_ID,
    end_line: 1,
  })
  await eventually(() => expect(getLastRunRecord().result).toBe('robotSuccess'))
  // The record is completed before the log is reported. The report is still outstanding here, and
  // the page connects in this interval.
  expect(getLogReports().at(-1)?.log_path).not.toContain(getLastRunRecord().id)
  const lateConnection = followRun(addr)
  await lateConnection.end()
  expect(lateConnection.frames.map(({ data }) => data.status)).toEqual([
    'task_start',
    'init',
    'start',
    'res',
    'task_end',
  ])
  await waitForLogReport()
  // The kept messages were handed over to the first connection. After the report, a new connection
  // is only told to stop following the run.
  expect((await followRun(addr).end()).channel).toBe('exit')
  await expect(stop(SAMPLE_ROBOT_ID)).rejects.toThrow('任务已结束')
})

// Where a flow contains `print('no')`, this text would appear if the flow treated the cancellation
// like a failed action, and caught or skipped it.
test.each<[string, SavedNode[]]>([
  ['an endless loop without actions', createEndlessLoop()],
  [
    'an endless loop that catches all errors',
    createEndlessLoop(
      node('Code.Try'),
      node('Common.wait', { seconds: 99 }),
      node('Code.Catch'),
      node('Code.Finally'),
      print('no'),
      node('Code.TryEnd'),
    ),
  ],
  [
    'endless retries of a failed action',
    [node('Common.raise', { __skip_err__: 'retry', __retry_time__: 1e15, __retry_interval__: 0 })],
  ],
  ['a question to the user', [node('Dialog.input_box', { __skip_err__: 'skip' }), print('no')]],
])('a request to stop a run cancels the run immediately, even during %s', async (name, flow) => {
  const { robotId } = await storeRobot(engine, name, flow)
  const run = await startRun(engine, robotId)
  // Makes sure that the flow is already being executed when the request to stop arrives.
  await run.next(({ data }) => data.status === 'start')
  await stop(robotId)
  // Checked without polling: the record has to be final as soon as the request to stop is
  // answered.
  expect(getLastRunRecord().result).toBe('robotCancel')
  expect(await engine.post('/scheduler/executor/status', {})).toEqual({ running: false })
  expect([(await run.end()).channel, run.printed()]).toEqual(['exit', []])
})

test('if a robot waits for an answer and the page is closed, the run is cancelled within 90 seconds', async ({
  onTestFinished,
}) => {
  // `setTimeout` stays real, so code that relies on it goes on as usual while the test moves the
  // clock.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const run = await startRun(engine, getSampleRobotId('存款计划'))
  await run.next(({ key }) => key === 'sub_window')
  // Ten minutes without an answer don't matter as long as the page is connected, because
  // `absentMs` is 0 then.
  await vi.advanceTimersByTimeAsync(600_000)
  expect(getLastRunRecord().result).toBe('robotExecute')
  run.socket.close()
  // The engine notices the closed socket a little later, and sets `lastSeen` at that moment. If
  // the clock were advanced before, the absence would be counted from the advanced time, and the
  // 90 seconds would not have passed for the engine.
  await engine.executor.run?.page.waitUntilLeft()
  await vi.advanceTimersByTimeAsync(90_000)
  await engine.executor.done
  expect(getLastRunRecord().result).toBe('robotCancel')
})

test('a request to stop a run also ends a Python process that prints endlessly', async () => {
  const robot = await storeRobot(engine, 'python')
  const module = await robot.addModule('busy', 'import os\nwhile True: print(os.getpid())')
  await robot.save([node('Script.module', { module })])
  const run = await startRun(engine, robot.robotId)
  // The first printed line is the id of the Python process.
  const pid = Number((await run.next(({ data }) => data.status === 'print')).data.msg_str)
  // Signal 0 doesn't end the process, it only checks whether the process exists.
  expect(process.kill(pid, 0)).toBe(true)
  await stop(robot.robotId)
  // ESRCH means that there is no such process. The process may disappear slightly after the
  // request is answered, hence the polling.
  await eventually(() => expect(() => process.kill(pid, 0)).toThrow('ESRCH'))
})

test('if a page reads the messages of a run too slowly, the robot waits for the page', async () => {
  // 5000 texts of 9000 characters are 45 million characters. About 30 unsent messages already
  // exceed the limit of 262,144 bytes for a slow page, and about 1,100 log lines exceed the 10
  // million characters of a log.
  const counting = [node('Code.ForStep', { end: 5000 }), print('x'.repeat(9000)), node('Code.ForEnd')]
  const run = await startRun(engine, (await storeRobot(engine, 'flood', counting)).robotId)
  await once(run.socket, 'open')
  const startTime = performance.now()
  // The page no longer reads, so the unsent data piles up in the engine's socket.
  run.socket.pause()
  await eventually(() => expect(engine.executor.run?.page.isPageTooSlow).toBe(true))
  // While the engine handles a request, the robot can continue its work. If the robot didn't wait for the
  // page, it would finish during these 100 requests.
  for (let turn = 0; turn < 100; turn++) await engine.post('/scheduler/executor/status', {})
  expect(getLastRunRecord().result).toBe('robotExecute')

  run.socket.resume()
  await run.end()
  // Waiting must not lose messages: the page still receives all 5000 texts.
  expect(run.printed()).toHaveLength(5000)
  // Even if the page reads all messages immediately, the robot sends them at a limited speed.
  expect(performance.now() - startTime).toBeGreaterThan(3000)
  // Once the log is full, one warning is added, and after that only lines about the outcome. So
  // the warning is directly followed by the end of the run.
  const log = JSON.parse(
    await engine.post('/api/robot/robot-record/log', { executeId: getLastRunRecord().id }),
  )
  expect(log.slice(-2)).toMatchObject([{ data: { log_level: 'warning' } }, { data: { status: 'task_end' } }])
})

test('a debug run stops at breakpoints, and reports the values of the variables at each stop', async () => {
  const robot = await storeRobot(engine, 'debug')
  await robot.addGlobal('key', 'Password', 'hunter2')
  const inner = await robot.addProcess('inner', [
    node('Data.set_variable', { value: python('[1]'), variable: 'x' }),
    print('in'),
  ])
  await robot.save([
    node('Code.ForStep', { end: 3, index: 'i' }),
    node('Script.process', { process: inner }, { breakpoint: true }),
    node('Code.ForEnd'),
    print(variable('i')),
  ])
  const run = await startRun(engine, robot.robotId, { debug: 'y' })
  // Waits for the reply to this command first. Only a stop that is reported after the reply
  // belongs to the command.
  const continueRun = async (key: string) => {
    run.send({ key, event_id: key })
    await run.next(({ reply_event_id }) => reply_event_id === key)
    const { process, line, debug_data } = (await run.next(isDebuggerStop)).data
    return [`${process}:${line}`, debug_data?.data]
  }
  const key = { value: '******', types: 'Str' }
  // The debugger stops before the line is executed, in the first round of the loop.
  expect((await run.next(isDebuggerStop)).data).toMatchObject({
    line: 2,
    debug_data: { data: { i: { value: '1', types: 'Int' } } },
  })
  // `next` enters the called process. There, its own variables and the global ones are reported,
  // but not `i` of the caller.
  expect(await continueRun('next')).toEqual(['inner:1', { key }])
  expect(await continueRun('next')).toEqual(['inner:2', { key, x: { value: '[1]', types: 'List' } }])
  expect(await continueRun('continue')).toMatchObject(['主流程:2', { i: { value: '2' } }])
  run.send({ key: 'clear_break', data: { break_list: [{ process_id: robot.processId, line: 2 }] } })
  run.send({ key: 'add_break', data: { break_list: [{ process_id: robot.processId, line: 4 }] } })
  expect(await continueRun('continue')).toMatchObject(['主流程:4', { i: { value: '3' } }])
  await stop(robot.robotId)

  // The breakpoint saved in the flow has no effect without `debug`.
  const runWithoutDebugger = await startRun(engine, robot.robotId)
  await runWithoutDebugger.end()
  expect(runWithoutDebugger.printed()).toEqual(['in', 'in', 'in', '3'])
})

test('a run opens the log window, unless the user has hidden this window in the settings', async () => {
  const { robotId } = await storeRobot(engine, 'logwin', [print('a'), node('Common.wait', { seconds: 99 })])
  const windows = () => engine.events.flatMap((event) => (event.type === 'sub_window' ? [event.msg] : []))
  const run = await startRun(engine, robotId)
  // The log window follows the run over its own address, which it gets from the event that opens
  // it.
  const window = followRun(windows().at(-1)!.params!.ws!)
  expect((await window.next(() => true)).data).toMatchObject({
    log_type: 'flow',
    status: 'init',
    max_line: 2,
  })
  await window.next(({ data }) => data.log_type === 'flow' && data.line === 2)
  window.send({ key: 'close' })
  // The flow would wait for 99 seconds, so an early end of both connections results from the
  // command `close`.
  await Promise.all([window.end(), run.end()])

  const opened = windows().length
  // The setting applies to the next run without a restart of the engine. It is not reset here, so
  // it also remains for the tests below.
  writeFileSync(join(engine.workFolder, '.setting.json'), '{"commonSetting":{"hideLogWindow":true}}')
  await startRun(engine, robotId)
  await stop(robotId)
  expect(windows()).toHaveLength(opened)
})

test('the log of a run contains asterisks instead of a password that the robot uses', async () => {
  await engine.post('/scheduler/credential/create', { name: 'erp', password: 'hunter2' })
  const [shared] = await engine.get<{ id: string }[]>('/api/robot/robot-shared-var/get-shared-var')
  const files = await engine.post<{ records: { fileId: string }[] }>('/api/robot/robot-shared-file/page', {
    fileName: '客户',
  })
  const { robotId } = await storeRobot(engine, 'shared', [
    node('Enterprise.get_shared_variable', { shared_variable: shared!.id, shared: 'x' }),
    node('Enterprise.download_shared_file', {
      shared_file: [{ type: 'other', value: files.records[0]!.fileId }],
      folder_path: engine.workFolder,
    }),
    node('Enterprise.get_credential', { credential: 'erp', password: 'key', __res_print__: true }),
    print(variable('x.税率'), ' ', variable('len(key)')),
    node('Common.raise', { message: variable('key') }),
  ])
  const run = await startRun(engine, robotId)
  await run.end()
  // The robot works with the real password: `len(key)` is 7, the length of `hunter2`. The last
  // action then fails with the password as its message, so error messages are covered too.
  expect([run.printed(), getLastRunRecord().result]).toEqual([['0.13 7'], 'robotFail'])
  expect(readFileSync(join(engine.workFolder, '客户名单（示例）.csv'), 'utf8')).toContain('北山科技')
  expect(JSON.stringify(run.frames)).toContain('key = ******')
  expect(JSON.stringify(run.frames)).not.toContain('hunter2')
})

test('the engine reports the end of a stopped run even if the next run has already started', async () => {
  const { robotId } = await storeRobot(engine, 'twice', [node('Dialog.input_box')])
  await startRun(engine, robotId)
  // Saved now, because the last record will be that of the second run.
  const { id } = getLastRunRecord()
  await stop(robotId)
  const next = await startRun(engine, robotId)
  await eventually(() => expect(getLogReports().at(-1)?.log_path).toContain(id))
  // The late report of the first run must not change the record of the second one.
  expect(getLastRunRecord().result).toBe('robotExecute')
  await next.answer({})
  await waitForLogReport()
})

test.each([true, false])(
  'the log of a run warns about the missing video only if a video was requested (requested: %s)',
  async (enable) => {
    // The previous run may still be finishing, and would block the new one.
    await engine.executor.done
    const recording_config = JSON.stringify({ enable })
    const run = await startRun(engine, getSampleRobotId('订单汇总'), { recording_config })
    await run.end()
    expect(run.frames.some(({ data }) => data.msg_str?.includes('不录制'))).toBe(enable)
  },
)

test('in scheduling mode, the engine reports when a robot starts and when the robot ends', async () => {
  const watched = engine.post('/scheduler/terminal/start', { start_watch: true })
  await expect(watched).rejects.toThrow('真实引擎')
  await engine.post('/scheduler/terminal/start', { start_watch: false })
  await startRun(engine, getSampleRobotId('存款计划'))
  await engine.post('/scheduler/executor/stop_list', {})
  await eventually(() => {
    // Runs of the earlier tests were started outside this mode and reported no status, so the
    // complete list consists of these two events.
    const states = engine.events.filter(({ type }) => type === 'terminal_status').map(({ msg }) => msg)
    expect(states).toEqual([{ type: 'busy' }, { type: 'idle' }])
  })
  await engine.post('/scheduler/terminal/end', {})
})
