import type { RunEvent } from '@common/run-protocol'
import { installFakeServer, Refusal } from '@/account/fake-service'
import { stopAllRuns } from '@/account/user-store'
import { createDeferred } from '@/foundation/helpers/promises'
import { eventBus_default } from '@/foundation/page/event-bus'
import { finishWorkAfterSessionEnd } from '@/foundation/page/unsaved-work'
import { windowManager } from '@/foundation/platform/platform'
import { isEditorRunWithoutDebugger, GlobalModal, message } from '@/ui'
import { createPinia, disposePinia, getActivePinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useCancelRecordStore } from './cancel-record-store'
import { FakeRunSocket } from './fake-run-socket'
import { useRunlogStore } from './runlog-store'
import { useRunningStore, type RunMode } from './running-store'

const RUN = '/scheduler/executor/run'
const STOP = '/scheduler/executor/stop'
const STATUS = '/scheduler/executor/status'

const minimize = vi.spyOn(windowManager, 'minimizeWindow')
const maximize = vi.spyOn(windowManager, 'maximizeWindow')
const createWindow = vi.spyOn(windowManager, 'createWindow')
const closeWindow = vi.spyOn(windowManager, 'closeWindow')
const errorToast = vi.spyOn(message, 'error').mockImplementation(vi.fn())
const onEnd = vi.fn()
eventBus_default.$on('record-execution-terminal', onEnd)

let answers: Record<string, unknown>
let store: ReturnType<typeof useRunningStore>

const pass = (time = 0) => vi.advanceTimersByTimeAsync(time)
const state = () => [store.running, store.status]
const logged = () => useRunlogStore().logList.map(({ content }) => content)

async function start(mode: RunMode, robot = 'a'): Promise<FakeRunSocket> {
  await store.start(mode, { project_id: robot, project_name: robot })
  return FakeRunSocket.last().accept()
}

/**
 * Simulates a robot that asks the user something in a form. Returns the data that the form window reads from
 * its address, and a function that closes the window.
 */
function askInForm(socket: FakeRunSocket, event_id: string, option: unknown = {}) {
  socket.sendToClient(
    { name: 'userform', option },
    { key: 'sub_window', event_id, uuid: 'atom', send_uuid: 'page' },
  )
  const [{ url }, close] = createWindow.mock.lastCall!
  const { searchParams, hash } = new URL(url)
  const question = new URLSearchParams(hash.slice(1)).get('option')
  return { option: JSON.parse(question!), reply: JSON.parse(searchParams.get('reply')!), close: close! }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  vi.spyOn(console, 'log').mockReturnValue()
  vi.stubGlobal('WebSocket', FakeRunSocket)
  answers = { [RUN]: { addr: 'ws://engine/run' }, [STATUS]: { running: true } }
  installFakeServer(answers)
  setActivePinia(createPinia())
  store = useRunningStore()
})
afterEach(() => {
  disposePinia(getActivePinia()!)
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a run is logged, gives the screen to the robot, and ends once', async () => {
  const socket = await start('run')
  await pass()
  expect([state(), minimize.mock.calls.length]).toEqual([['run', 'startSuccess'], 1])

  socket.sendToClient({ log_type: 'code', status: 'start', msg_str: 'begins', atomic: 'Print' })
  socket.sendToClient({ log_type: 'code', status: 'res', msg_str: 'printed' })
  socket.sendToClient({ msg_str: 'an answer' }, { reply_event_id: '1' })
  expect(useRunlogStore().rowProgress.a?.stepName).toBe('Print')
  socket.sendToClient({ status: 'task_end', msg_str: 'done' })
  await pass(600)
  socket.sendToClient({ status: 'end' }, { channel: 'exit' })
  await pass(400)
  expect([state(), logged()]).toEqual([
    ['free', 'runSuccess'],
    ['printed', 'done'],
  ])
  expect(maximize).toHaveBeenCalledOnce()

  expect(useRunlogStore().getLinesOfRobot('b'), 'another robot is open').toEqual([])
  await start('run', 'b')
  await pass(5000)
  expect([store.running, onEnd.mock.calls]).toEqual(['run', [[{ projectId: 'a' }]]])
})

test.each([
  ['is refused', new Error('busy')],
  ['has no address', {}],
])('a start that %s leaves the window on the screen', async (_name, answer) => {
  answers[RUN] = answer
  expect(await store.startSlice({ robotId: 'a', robotName: 'A' })).toBe(false)
  await pass()
  expect([state(), minimize.mock.calls]).toEqual([['free', 'startFailed'], []])
})

test('a second start that is refused names the first run, of which nothing is lost meanwhile', async () => {
  const warning = vi.spyOn(message, 'warning').mockImplementation(vi.fn())
  const socket = await start('debug')
  expect(isEditorRunWithoutDebugger.value, 'the lists may be used').toBe(false)
  const answer = createDeferred<unknown>()
  answers[RUN] = answer.promise
  const refused = store.startSlice({ robotId: 'b', robotName: 'B' })
  socket.sendToClient({ msg_str: 'meanwhile' })
  socket.sendToClient({ line_id: 'atom', debug_data: { is_break: true } })
  answer.resolve(new Refusal('busy'))
  await refused
  expect(warning).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('"a" is still running'))
  expect([state(), store.debugData.atomId, logged()]).toEqual([
    ['debug', 'startSuccess'],
    'atom',
    ['meanwhile'],
  ])

  answers[STOP] = ({ project_id }: { project_id: string }) =>
    project_id === 'a' ? null : new Refusal('ended')
  expect(await store.stopCurrentRun()).toBe(true)
  expect(state()).toEqual(['free', 'stopSuccess'])
})

test("a list's run beside a debug run gets the screen, and leaves that one at its breakpoint", async () => {
  const debugged = await start('debug')
  debugged.sendToClient({ line_id: 'atom', debug_data: { is_break: true } })
  const listed = await start('silence', 'b')
  await pass()
  expect(minimize).toHaveBeenCalledOnce()
  listed.sendToClient({ status: 'task_end' })
  await pass(1000)
  void store.finishEndedRuns()
  await pass(60_000)
  expect([state(), store.debugData.atomId]).toEqual([['debug', 'startSuccess'], 'atom'])

  // The main window isn't maximised after a debug run, because the user may be selecting an element on the
  // screen.
  debugged.sendToClient({ status: 'task_end' })
  await pass(1000)
  expect([state(), maximize.mock.calls.length]).toEqual([['free', 'runSuccess'], 1])
})

test("the engine's news of the end does not cut off the frames that it has overtaken", async () => {
  const socket = await start('run')
  answers[STATUS] = { running: false }
  void store.finishEndedRuns()
  await pass(3000)
  socket.sendToClient({ log_level: 'error', line_id: 'atom', process_id: 'main', msg_str: 'broken' })
  await pass(900)
  socket.sendToClient({ status: 'task_error', msg_str: 'failed' })
  await pass(1000)
  expect([store.status, logged(), store.failedAt?.atomId]).toEqual([
    'runFailed',
    ['broken', 'failed'],
    'atom',
  ])
})

test('a run that is over before its address is known ends, though its socket says nothing', async () => {
  const answer = createDeferred<unknown>()
  answers[RUN] = answer.promise
  answers[STATUS] = { running: false }
  const started = store.start('run', { project_id: 'a', project_name: 'a' })
  void store.finishEndedRuns()
  await pass(2000)
  answer.resolve({ addr: 'ws://engine/run' })
  await started
  await pass(10_000)
  expect(state()).toEqual(['free', 'startSuccess'])
})

test.each<[string, unknown]>([
  ['runs it by then', { running: true }],
  ['does not answer', new Error('busy')],
])('the late news of an end does not end the next run when the engine %s', async (_name, status) => {
  const answer = createDeferred<unknown>()
  answers[STATUS] = answer.promise
  void store.finishEndedRuns()
  await start('run')
  answers[STATUS] = status
  answer.resolve({ running: false })
  await pass(60_000)
  expect(state()).toEqual(['run', 'startSuccess'])
})

test.each([
  ['has no running', {}],
  ['cannot be read', new Error('busy')],
])(
  'if the status %s, a run ends with its last frame, or after its connection is lost',
  async (_name, status) => {
    answers[STATUS] = status
    const socket = await start('run')
    const isOver = store.finishEndedRuns()
    await pass(8000)
    expect(state()).toEqual(['run', 'startSuccess'])
    socket.sendToClient({ status: 'task_end' })
    expect([await pass(2000).then(() => isOver), state()]).toEqual([true, ['free', 'runSuccess']])

    vi.spyOn(message, 'warning').mockImplementation(vi.fn())
    for (const endRun of [() => store.finishEndedRuns(), () => store.stopCurrentRun()]) {
      await start('run')
      for (let count = 0; count < 5; count++) {
        FakeRunSocket.last().close()
        await pass(10_000)
      }
      expect(store.running, 'nothing has reported its end').toBe('run')
      answers[STOP] = new Refusal('ended')
      void endRun()
      await pass(5000)
      expect(store.running).toBe('free')
    }
  },
)

test('a scheduled run that asks is answered, and leaves the state and the window as they are', async () => {
  FakeRunSocket.all = []
  store.connectToEngineRun('a', 'ws://engine/scheduled')
  store.connectToEngineRun('a', 'ws://engine/scheduled')
  const socket = FakeRunSocket.last().accept()
  socket.sendToClient({ msg_str: 'printed' })
  store.sendReplyMessage({ ...askInForm(socket, 'one').reply, data: { amount: 3 } })
  socket.sendToClient({ status: 'task_end' })
  await pass(1000)
  expect(FakeRunSocket.all).toMatchObject([{ readyState: 3, sent: [{ data: { amount: 3 } }] }])
  expect([state(), logged(), minimize.mock.calls]).toEqual([['free', ''], [], []])
})

test('if the connection and the status are lost, the form of a scheduled run stays open for the answer', async () => {
  answers[STATUS] = new Error('busy')
  store.connectToEngineRun('a', 'ws://engine/scheduled')
  const form = askInForm(FakeRunSocket.last().accept(), 'one')
  for (let count = 0; count < 5; count++) {
    FakeRunSocket.last().close()
    await pass(10_000)
  }
  void store.finishEndedRuns()
  await pass(20_000)
  expect(closeWindow).not.toHaveBeenCalled()
  store.sendReplyMessage({ ...form.reply, data: { amount: 3 } })
  expect(FakeRunSocket.last().accept().sent).toMatchObject([{ data: { amount: 3 } }])
})

test('a stop that fails says so, and the run is followed on', async () => {
  const socket = await start('run')
  answers[STOP] = new Error('Network Error')
  expect(await store.stop('a')).toBe(false)
  expect(errorToast).toHaveBeenLastCalledWith(expect.stringContaining('still running'))
  socket.sendToClient({ msg_str: 'alive' })
  expect([store.running, logged()]).toEqual(['run', ['alive']])

  answers[STOP] = null
  socket.sendToClient({}, { channel: 'exit' })
  await store.stop('a')
  await pass(2000)
  expect(state()).toEqual(['free', 'stopSuccess'])
})

test('whoever stops all runs also stops those of this window by their robots', async () => {
  answers[STOP] = vi.fn()
  const socket = await start('run')
  const stopping = stopAllRuns()
  socket.sendToClient({ status: 'end' }, { channel: 'exit' })
  await stopping
  await pass(1000)
  expect(answers[STOP]).toHaveBeenCalledExactlyOnceWith({ project_id: 'a' })
  expect(state()).toEqual(['free', 'stopSuccess'])
})

test.each([
  ['works', true, ['run', 'startSuccess'], 1],
  ['has nothing to stop', false, ['free', 'stopSuccess'], 0],
])('a stop is refused by an engine that %s', async (_name, running, expected, errors) => {
  answers[STOP] = new Refusal('no')
  answers[STATUS] = { running }
  await start('run')
  await store.stop('a')
  expect([state(), errorToast.mock.calls.length]).toEqual([expected, errors])
})

test.each<[string, RunEvent['channel'], string, () => unknown]>([
  ['here, and its end is told before the answer', 'exit', 'stopSuccess', () => void store.stop('a')],
  [
    'in its log window',
    'exit',
    'stopSuccess',
    () => store.markRunAsStopped({ ws: 'ws://engine/log', title: 'a' }),
  ],
  ['in vain', 'flow', 'runSuccess', () => store.markRunAsStopped({ ws: 'ws://engine/run/log', title: '' })],
  ['by nobody', 'exit', 'runFailed', () => store.markRunAsStopped({ ws: 'ws://engine/other', title: 'b' })],
])('a run that is stopped %s', async (_name, channel, phase, stop) => {
  const answer = createDeferred<unknown>()
  answers[STOP] = answer.promise
  const socket = await start('run')
  stop()
  socket.sendToClient({ status: channel === 'exit' ? 'end' : 'task_end' }, { channel })
  await pass(1000)
  answer.resolve(new Error('Too late'))
  await pass()
  expect([state(), errorToast.mock.calls]).toEqual([['free', phase], []])
})

test.each<[string, () => unknown]>([
  ["only the engine's news", () => store.finishEndedRuns()],
  ['the loss of its socket', () => FakeRunSocket.last().close()],
])('a run that is stopped in its log window reads as stopped after %s', async (_name, endRun) => {
  await start('run')
  answers[STATUS] = { running: false }
  store.markRunAsStopped({ ws: 'ws://engine/run', title: '' })
  for (let count = 0; count < 5; count++) {
    endRun()
    await pass(10_000)
  }
  expect([state(), errorToast.mock.calls]).toEqual([['free', 'stopSuccess'], []])
})

test('the robot of a form that goes with its run gets no answer', async () => {
  const socket = await start('run')
  const { close, option } = askInForm(socket, 'one', null)
  expect(option).toEqual({})
  store.closeCreatedWindows()
  close()
  expect(socket.sent).toEqual([])
})

test('each form is answered to the run that asked, once; one that is only closed is cancelled', async () => {
  const first = await start('silence', 'a')
  const second = await start('silence', 'b')
  const form = askInForm(first, 'one', { title: 'a & b #1 + 5%' })
  const otherForm = askInForm(second, 'two')
  expect(form.option).toEqual({ title: 'a & b #1 + 5%' })

  store.sendReplyMessage({ ...form.reply, data: { amount: 3 } })
  form.close()
  otherForm.close()
  expect(first.sent).toMatchObject([
    { reply_event_id: 'one', uuid: 'page', send_uuid: 'atom', data: { amount: 3 } },
  ])
  expect(second.sent).toMatchObject([{ reply_event_id: 'two', data: { result_button: 'cancel' } }])
  expect(logged()).toEqual([])
})

test('the sign-in waits until the open forms are answered, or given up', async () => {
  const notice = vi.spyOn(GlobalModal, 'info').mockImplementation(vi.fn())
  const closeWindow = vi.spyOn(windowManager, 'closeWindow')
  const socket = await start('run')
  expect(finishWorkAfterSessionEnd()).toBeUndefined()
  const onFinished = vi.fn()
  const first = askInForm(socket, 'one')
  void finishWorkAfterSessionEnd()?.then(onFinished)
  first.close()
  await pass(1000)
  const last = askInForm(socket, 'two')
  await pass(10_000)
  expect(onFinished).not.toHaveBeenCalled()
  last.close()
  await pass(2000)
  expect(onFinished).toHaveBeenCalledOnce()

  askInForm(socket, 'three')
  void finishWorkAfterSessionEnd()?.then(onFinished)
  notice.mock.lastCall?.[0].onOk?.()
  await pass()
  expect(onFinished).toHaveBeenCalledTimes(2)
  expect(socket.sent.at(-1)).toMatchObject({ reply_event_id: 'three', data: { result_button: 'cancel' } })
  expect(closeWindow).toHaveBeenCalledWith(createWindow.mock.lastCall?.[0].label)
})

test('a form that cannot be opened is cancelled, and the user is told', async () => {
  const notice = vi.spyOn(GlobalModal, 'warning').mockImplementation(vi.fn())
  const socket = await start('silence')
  createWindow.mockRejectedValueOnce(new Error('The address is too long'))
  askInForm(socket, 'one')
  await pass(0)
  expect(socket.sent).toMatchObject([{ reply_event_id: 'one', data: { result_button: 'cancel' } }])
  expect(notice).toHaveBeenCalledOnce()
})

test('an answer waits for a line that is down', async () => {
  const socket = await start('run')
  const { reply } = askInForm(socket, 'one')
  socket.close()
  store.sendReplyMessage({ ...reply, data: {} })
  expect(FakeRunSocket.last().accept().sent).toMatchObject([{ reply_event_id: 'one' }])
})

test('the debugger stands at a break until the engine has taken the step', async () => {
  const socket = await start('debug')
  const data = { count: { value: 2, types: 'Int' } }
  socket.sendToClient({ line: 3, line_id: 'atom', process_id: 'sub', debug_data: { is_break: true, data } })
  store.nextStepDebug()
  socket.sendToClient({ msg_str: 'a line without a reply' })
  expect([store.debugData, store.debugDataVar]).toEqual([{ atomId: 'atom', processId: 'sub', line: 3 }, data])

  socket.sendToClient({}, { reply_event_id: String(socket.sent[0]?.event_id) })
  store.breakPointDebug(false, [{ process_id: 'sub', line: 3 }])
  await pass()
  expect([store.debugData, minimize.mock.calls]).toEqual([{}, []])
  expect(socket.sent.map(({ key }) => key)).toEqual(['next', 'clear_break'])
})

test.each(['with', 'after'])(
  'a step that is answered %s the next break leaves the debugger there',
  async (when) => {
    const socket = await start('debug')
    const breakAt = (line_id: string, frame = {}) =>
      socket.sendToClient({ line_id, debug_data: { is_break: true } }, frame)
    breakAt('first')
    store.nextStepDebug()
    const reply = { reply_event_id: String(socket.sent[0]?.event_id) }
    breakAt('second', when === 'with' ? reply : {})
    if (when === 'after') socket.sendToClient({}, reply)
    expect(store.debugData.atomId).toBe('second')
  },
)

test('a variable keeps what is null in it, while unset fields of a frame count as absent', async () => {
  const socket = await start('debug')
  const data = { person: { value: { phone: null }, types: 'Dict' }, none: { value: null, types: 'Any' } }
  const unset = { status: null, log_type: null, msg_str: null, name: null, option: null, params: null }
  const frame = { ...unset, line_id: 'atom', process_id: null, debug_data: { is_break: true, data } }
  Reflect.apply(socket.sendToClient, socket, [frame, { key: null, reply_event_id: null, uuid: null }])
  expect(store.debugDataVar).toEqual(data)
  expect(store.debugData).toEqual({ atomId: 'atom' })
})

test('a run whose socket is lost for good may go on: it can be stopped, and nobody is told of its end', async () => {
  const warning = vi.spyOn(message, 'warning').mockImplementation(vi.fn()).mockClear()
  await start('run')
  for (let count = 0; count < 4; count++) {
    FakeRunSocket.last().close()
    await pass(10_000)
    FakeRunSocket.last().accept()
  }
  expect(warning).not.toHaveBeenCalled()
  FakeRunSocket.last().close()
  await pass()
  expect([state(), maximize.mock.calls.length]).toEqual([['run', 'startSuccess'], 1])
  const attempts = FakeRunSocket.all.length
  await pass(60_000)
  expect(FakeRunSocket.all.length, 'the warning follows the last attempt').toBe(attempts)
  expect(warning).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('may still be running'))

  answers[STOP] = new Refusal('ended')
  answers[STATUS] = { running: false }
  await store.stopCurrentRun()
  expect([state(), errorToast.mock.calls]).toEqual([['free', 'stopSuccess'], []])
})

test('a debug run ends with the session, once its open form is answered', async () => {
  vi.spyOn(GlobalModal, 'info').mockImplementation(vi.fn())
  const stop = vi.fn()
  answers[STOP] = stop
  const socket = await start('debug')
  const form = askInForm(socket, 'one')
  const ending = finishWorkAfterSessionEnd()
  await pass(60_000)
  expect(stop).not.toHaveBeenCalled()
  form.close()
  await pass(2000)
  await ending
  expect(stop).toHaveBeenCalledExactlyOnceWith({ project_id: 'a' })
})

test.each([
  ['stays cancelling until its table knows better', null, true, 2, []],
  [
    'of a robot that runs elsewhere says so',
    new Refusal('ended'),
    false,
    1,
    [['The robot is not running on this computer']],
  ],
  [
    'that has ended meanwhile says so',
    new Refusal('ended'),
    false,
    1,
    [['Task already ended']],
    [{ executeId: '2' }],
  ],
  ['whose engine is dead is offered again', new Error('dead'), false, 1, []],
])(
  'a record %s',
  async (_name, answer, isCancelling, refreshes, warnings, executing = [{ executeId: '1' }]) => {
    answers['/api/robot/robot-record/list'] = { records: executing }
    const warning = vi.spyOn(message, 'warning').mockImplementation(vi.fn()).mockClear()
    answers[STOP] = answer
    const records = useCancelRecordStore()
    const refresh = vi.fn()
    await records.cancelRecord({ result: 'robotSuccess', executeId: 2, robotId: 'a' }, refresh)
    await records.cancelRecord({ result: 'robotExecute', executeId: 1, robotId: 'a' }, refresh)
    await pass(5000)
    expect([records.isCancelling('1'), refresh.mock.calls.length]).toEqual([isCancelling, refreshes])
    expect(warning.mock.calls).toEqual(warnings)
  },
)
