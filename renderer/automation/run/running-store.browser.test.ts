/*
 * Drives the running store from outside: a fake server answers the requests to start, stop and
 * query a run, a fake WebSocket plays the engine, and a fake clock replaces waiting. A typical
 * test sets entries of `answers`, starts a run, sends events through the socket and compares the
 * state, the log, the window calls and the frames sent back. An entry can be a plain response, an
 * error, a promise that delays the response, or a function that receives the request. The spies
 * are shared by the tests, and their calls are cleared before each one.
 */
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

/**
 * With 0 the clock stands still, but due timers and settled promises get their turn, which is
 * enough to see the effect of a response.
 */
const advanceTime = (time = 0) => vi.advanceTimersByTimeAsync(time)
const state = () => [store.running, store.status]
const logged = () => useRunlogStore().logList.map(({ content }) => content)

/**
 * `store.start` must have opened the socket by the time it resolves, because `last()` is read
 * right after it. A test with several robots has to keep the returned sockets, as `last()` moves
 * on to the newest.
 */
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
  // The call is read straight after the event, so the store has to call `createWindow`
  // synchronously. The second argument is the callback for a closed window; a test calls it to
  // play the user who closes the form.
  const [{ url }, close] = createWindow.mock.lastCall!
  const { searchParams, hash } = new URL(url)
  // The content of the form is behind the `#`, which has to be removed before the rest can be
  // parsed like a query.
  const question = new URLSearchParams(hash.slice(1)).get('option')
  return { option: JSON.parse(question!), reply: JSON.parse(searchParams.get('reply')!), close: close! }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  vi.spyOn(console, 'log').mockReturnValue()
  vi.stubGlobal('WebSocket', FakeRunSocket)
  // By default a run starts and is reported as running. Tests change entries of this object after
  // the fake server has received it, so they must not assign a new object to `answers`.
  answers = { [RUN]: { addr: 'ws://engine/run' }, [STATUS]: { running: true } }
  installFakeServer(answers)
  setActivePinia(createPinia())
  store = useRunningStore()
})
afterEach(() => {
  // The stores are disposed while the fake clock is still installed, because the log store clears
  // its timer when its scope ends, and that timer belongs to the fake clock.
  disposePinia(getActivePinia()!)
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('the main window is minimised during a run, and maximised once after the run', async () => {
  const socket = await start('run')
  await advanceTime()
  expect([state(), minimize.mock.calls.length]).toEqual([['run', 'startSuccess'], 1])

  socket.sendToClient({ log_type: 'code', status: 'start', msg_str: 'begins', atomic: 'Print' })
  socket.sendToClient({ log_type: 'code', status: 'res', msg_str: 'printed' })
  // A message with `reply_event_id` isn't logged, and neither is the start of an action, so two of
  // the four texts remain in the log.
  socket.sendToClient({ msg_str: 'an answer' }, { reply_event_id: '1' })
  expect(useRunlogStore().rowProgress.a?.stepName).toBe('Print')
  socket.sendToClient({ status: 'task_end', msg_str: 'done' })
  await advanceTime(600)
  // Both `task_end` and `exit` mark a last event. The second arrives 600 ms after the first, and
  // the run must still end once: one call to maximise, one event on the bus.
  socket.sendToClient({ status: 'end' }, { channel: 'exit' })
  await advanceTime(400)
  expect([state(), logged()]).toEqual([
    ['free', 'runSuccess'],
    ['printed', 'done'],
  ])
  expect(maximize).toHaveBeenCalledOnce()

  expect(useRunlogStore().getLinesOfRobot('b'), "the log of the robot a isn't shown for the robot b").toEqual(
    [],
  )
  await start('run', 'b')
  await advanceTime(5000)
  expect([store.running, onEnd.mock.calls]).toEqual(['run', [[{ projectId: 'a' }]]])
})

test.each([
  ['no response', new Error('busy')],
  ['response without an address', {}],
])("if a run can't be started, the main window isn't minimised (reason: %s)", async (_name, answer) => {
  answers[RUN] = answer
  expect(await store.startSlice({ robotId: 'a', robotName: 'A' })).toBe(false)
  await advanceTime()
  expect([state(), minimize.mock.calls]).toEqual([['free', 'startFailed'], []])
})

test('if the engine rejects a second run, a warning names the robot that is still running', async () => {
  const warning = vi.spyOn(message, 'warning').mockImplementation(vi.fn())
  const socket = await start('debug')
  expect(
    isEditorRunWithoutDebugger.value,
    "a debug run doesn't disable the menus in the lists of robots",
  ).toBe(false)
  // Holds back the answer to the second start request, so that events of robot a arrive while it
  // is open. They must still reach the log and the debugger, and the refusal must not overwrite
  // the state `debug`.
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

  // Accepts a stop request for a and refuses one for b, so the result true proves that a is still
  // the current run after the refused start.
  answers[STOP] = ({ project_id }: { project_id: string }) =>
    project_id === 'a' ? null : new Refusal('ended')
  expect(await store.stopCurrentRun()).toBe(true)
  expect(state()).toEqual(['free', 'stopSuccess'])
})

test('if another robot runs during a debug run, the debug run stays paused at its breakpoint', async () => {
  const debugged = await start('debug')
  debugged.sendToClient({ line_id: 'atom', debug_data: { is_break: true } })
  const listed = await start('silence', 'b')
  await advanceTime()
  expect(minimize).toHaveBeenCalledOnce()
  listed.sendToClient({ status: 'task_end' })
  await advanceTime(1000)
  // The engine reports a running robot, so this check must leave the paused debug run alone for
  // the whole minute.
  void store.finishEndedRuns()
  await advanceTime(60_000)
  expect([state(), store.debugData.atomId]).toEqual([['debug', 'startSuccess'], 'atom'])

  // The main window isn't maximised after a debug run, because the user may be selecting an element on the
  // screen.
  debugged.sendToClient({ status: 'task_end' })
  await advanceTime(1000)
  // The one call to maximise comes from the end of b; the end of the debug run adds none.
  expect([state(), maximize.mock.calls.length]).toEqual([['free', 'runSuccess'], 1])
})

test('if the engine reports the end of a run too early, the log still shows the errors that follow', async () => {
  const socket = await start('run')
  // From now on the engine says that the run is over, although its last events are still to come:
  // the error line after 3000 ms and `task_error` after 3900 ms. Both have to be accepted.
  answers[STATUS] = { running: false }
  void store.finishEndedRuns()
  await advanceTime(3000)
  socket.sendToClient({ log_level: 'error', line_id: 'atom', process_id: 'main', msg_str: 'broken' })
  await advanceTime(900)
  // This event has no `line_id`, so `failedAt` has to keep the position from the error line before
  // it.
  socket.sendToClient({ status: 'task_error', msg_str: 'failed' })
  await advanceTime(1000)
  expect([store.status, logged(), store.failedAt?.atomId]).toEqual([
    'runFailed',
    ['broken', 'failed'],
    'atom',
  ])
})

test('if a run is over before the client connects to the run, the run is marked as ended', async () => {
  const answer = createDeferred<unknown>()
  answers[RUN] = answer.promise
  answers[STATUS] = { running: false }
  const started = store.start('run', { project_id: 'a', project_name: 'a' })
  void store.finishEndedRuns()
  await advanceTime(2000)
  answer.resolve({ addr: 'ws://engine/run' })
  await started
  await advanceTime(10_000)
  // No last event was received, so the run becomes `free` while the status keeps its value from
  // the start.
  expect(state()).toEqual(['free', 'startSuccess'])
})

test.each<[string, unknown]>([
  ['running', { running: true }],
  ['unknown', new Error('busy')],
])(
  'if the end of an old run is reported late, the next run continues (status of the engine: %s)',
  async (_name, status) => {
    // This status request is older than the new run. Its answer `running: false` arrives when the
    // new run is already going and must not end it; later requests get `status` instead.
    const answer = createDeferred<unknown>()
    answers[STATUS] = answer.promise
    void store.finishEndedRuns()
    await start('run')
    answers[STATUS] = status
    answer.resolve({ running: false })
    await advanceTime(60_000)
    expect(state()).toEqual(['run', 'startSuccess'])
  },
)

test.each([
  ['empty response', {}],
  ['failed request', new Error('busy')],
])(
  "if the engine's status is unknown (%s), a run continues until its end is reported",
  async (_name, status) => {
    answers[STATUS] = status
    const socket = await start('run')
    // The promise is kept instead of awaited, because it resolves after the end of the run, which
    // the test reports further down.
    const isOver = store.finishEndedRuns()
    await advanceTime(8000)
    expect(state()).toEqual(['run', 'startSuccess'])
    socket.sendToClient({ status: 'task_end' })
    expect([await advanceTime(2000).then(() => isOver), state()]).toEqual([true, ['free', 'runSuccess']])

    vi.spyOn(message, 'warning').mockImplementation(vi.fn())
    for (const endRun of [() => store.finishEndedRuns(), () => store.stopCurrentRun()]) {
      await start('run')
      // The first connection and the 4 permitted reconnects make 5 losses, after which the client
      // gives up. The 10 seconds leave time for the next attempt.
      for (let count = 0; count < 5; count++) {
        FakeRunSocket.last().close()
        await advanceTime(10_000)
      }
      expect(store.running, 'the run continues until its end is reported').toBe('run')
      // With the connection lost, the socket can't report the end any more. Both functions must
      // then free the store within 5 seconds, although the status request still gives no usable
      // answer.
      answers[STOP] = new Refusal('ended')
      void endRun()
      await advanceTime(5000)
      expect(store.running).toBe('free')
    }
  },
)

test('if a robot in a scheduled run asks a question, the answer is sent to the robot', async () => {
  // Removes the sockets of earlier tests, because the whole list is compared below. The two calls
  // with the same address must leave exactly one socket in it.
  FakeRunSocket.all = []
  store.connectToEngineRun('a', 'ws://engine/scheduled')
  store.connectToEngineRun('a', 'ws://engine/scheduled')
  const socket = FakeRunSocket.last().accept()
  socket.sendToClient({ msg_str: 'printed' })
  store.sendReplyMessage({ ...askInForm(socket, 'one').reply, data: { amount: 3 } })
  socket.sendToClient({ status: 'task_end' })
  await advanceTime(1000)
  expect(FakeRunSocket.all).toMatchObject([{ readyState: 3, sent: [{ data: { amount: 3 } }] }])
  expect([state(), logged(), minimize.mock.calls]).toEqual([['free', ''], [], []])
})

test('if the connection to a scheduled run is lost, the question of the robot stays open', async () => {
  answers[STATUS] = new Error('busy')
  store.connectToEngineRun('a', 'ws://engine/scheduled')
  const form = askInForm(FakeRunSocket.last().accept(), 'one')
  for (let count = 0; count < 5; count++) {
    FakeRunSocket.last().close()
    await advanceTime(10_000)
  }
  // Neither the lost connection nor the unknown status proves that the robot has stopped, so its
  // form must stay open. The late answer then opens a new socket, and `accept` releases the queued
  // frame.
  void store.finishEndedRuns()
  await advanceTime(20_000)
  expect(closeWindow).not.toHaveBeenCalled()
  store.sendReplyMessage({ ...form.reply, data: { amount: 3 } })
  expect(FakeRunSocket.last().accept().sent).toMatchObject([{ data: { amount: 3 } }])
})

test("if a run can't be stopped, an error is shown and the log continues", async () => {
  const socket = await start('run')
  answers[STOP] = new Error('Network Error')
  expect(await store.stop('a')).toBe(false)
  expect(errorToast).toHaveBeenLastCalledWith(expect.stringContaining('still running'))
  socket.sendToClient({ msg_str: 'alive' })
  expect([store.running, logged()]).toEqual(['run', ['alive']])

  answers[STOP] = null
  // An `exit` without a stop request would count as a failed run. Here the request follows in the
  // same turn, so the run counts as stopped.
  socket.sendToClient({}, { channel: 'exit' })
  await store.stop('a')
  await advanceTime(2000)
  expect(state()).toEqual(['free', 'stopSuccess'])
})

test('stopAllRuns sends a stop request for the robot that this page has started', async () => {
  answers[STOP] = vi.fn()
  const socket = await start('run')
  const stopping = stopAllRuns()
  socket.sendToClient({ status: 'end' }, { channel: 'exit' })
  await stopping
  await advanceTime(1000)
  expect(answers[STOP]).toHaveBeenCalledExactlyOnceWith({ project_id: 'a' })
  expect(state()).toEqual(['free', 'stopSuccess'])
})

test.each([
  ['still running', true, ['run', 'startSuccess'], 1],
  ['already finished', false, ['free', 'stopSuccess'], 0],
])(
  'if the engine rejects a stop request, an error is shown only if the robot is still running: %s',
  async (_name, running, expected, errors) => {
    answers[STOP] = new Refusal('no')
    // After a refusal the status decides: true keeps the run and shows one error, false means that
    // the run is already over, so it counts as stopped and no error appears.
    answers[STATUS] = { running }
    await start('run')
    await store.stop('a')
    expect([state(), errorToast.mock.calls.length]).toEqual([expected, errors])
  },
)

// The last event and the stop request decide together: `exit` gives `stopSuccess` if the request
// was for this run and `runFailed` if it wasn't, while `task_end` gives `runSuccess` even after a
// request. In the second case the address differs from that of the run, so the title `a` has to
// identify it.
test.each<[string, string, RunEvent['channel'], () => unknown]>([
  ['stopSuccess', 'stopped on this page', 'exit', () => void store.stop('a')],
  [
    'stopSuccess',
    'stopped in the log window',
    'exit',
    () => store.markRunAsStopped({ ws: 'ws://engine/log', title: 'a' }),
  ],
  [
    'runSuccess',
    'finished before the request arrived',
    'flow',
    () => store.markRunAsStopped({ ws: 'ws://engine/run/log', title: '' }),
  ],
  [
    'runFailed',
    'the request was for another run',
    'exit',
    () => store.markRunAsStopped({ ws: 'ws://engine/other', title: 'b' }),
  ],
])(
  'if a run ends after a stop request, the status of the run is %s (reason: %s)',
  async (phase, _name, channel, stop) => {
    // The stop request stays open until the run has ended and then fails. This late failure must
    // neither show an error nor change the status.
    const answer = createDeferred<unknown>()
    answers[STOP] = answer.promise
    const socket = await start('run')
    stop()
    socket.sendToClient({ status: channel === 'exit' ? 'end' : 'task_end' }, { channel })
    await advanceTime(1000)
    answer.resolve(new Error('Too late'))
    await advanceTime()
    expect([state(), errorToast.mock.calls]).toEqual([['free', phase], []])
  },
)

test.each<[string, () => unknown]>([
  ['the engine reports the end of the run', () => store.finishEndedRuns()],
  ['the connection is lost', () => FakeRunSocket.last().close()],
])('a run that was stopped in the log window gets the status stopSuccess when %s', async (_name, endRun) => {
  await start('run')
  answers[STATUS] = { running: false }
  store.markRunAsStopped({ ws: 'ws://engine/run', title: '' })
  // The client gives up after the fifth loss, hence the 5 rounds. In the other case, repeated
  // checks of a run that has already ended must change nothing.
  for (let count = 0; count < 5; count++) {
    endRun()
    await advanceTime(10_000)
  }
  expect([state(), errorToast.mock.calls]).toEqual([['free', 'stopSuccess'], []])
})

test('if the client itself closes the question window of a running robot, the robot gets no answer', async () => {
  const socket = await start('run')
  // The null is removed when the frame arrives, so the default `{}` for `option` applies. Without
  // the removal it wouldn't, because a destructuring default replaces undefined but not null.
  const { close, option } = askInForm(socket, 'one', null)
  expect(option).toEqual({})
  // A form that is closed without an answer normally sends `cancel`. Closing the windows from the
  // client has to prevent this, so the `close` that follows sends nothing.
  store.closeCreatedWindows()
  close()
  expect(socket.sent).toEqual([])
})

test('if two running robots ask the user, each answer is sent to the robot that has asked', async () => {
  const first = await start('silence', 'a')
  const second = await start('silence', 'b')
  // The title contains characters that have a meaning in an address and must come through
  // unchanged.
  const form = askInForm(first, 'one', { title: 'a & b #1 + 5%' })
  const otherForm = askInForm(second, 'two')
  expect(form.option).toEqual({ title: 'a & b #1 + 5%' })

  store.sendReplyMessage({ ...form.reply, data: { amount: 3 } })
  // Closing the form after its answer must not send `cancel` as well. `toMatchObject` also
  // compares the length of an array, so a second frame would fail the test. In the reply, `uuid`
  // and `send_uuid` are swapped because it travels the other way.
  form.close()
  otherForm.close()
  expect(first.sent).toMatchObject([
    { reply_event_id: 'one', uuid: 'page', send_uuid: 'atom', data: { amount: 3 } },
  ])
  expect(second.sent).toMatchObject([{ reply_event_id: 'two', data: { result_button: 'cancel' } }])
  expect(logged()).toEqual([])
})

test('if the session expires, the sign-in waits until the questions of robots are answered', async () => {
  const notice = vi.spyOn(GlobalModal, 'info').mockImplementation(vi.fn())
  const closeWindow = vi.spyOn(windowManager, 'closeWindow')
  const socket = await start('run')
  // Without an open question there is nothing to wait for, even though the robot is running.
  expect(finishWorkAfterSessionEnd()).toBeUndefined()
  const onFinished = vi.fn()
  const first = askInForm(socket, 'one')
  void finishWorkAfterSessionEnd()?.then(onFinished)
  first.close()
  // The robot asks again one second after the first form was closed. The wait must survive this
  // gap, and ends within 2 seconds after the second form is closed.
  await advanceTime(1000)
  const last = askInForm(socket, 'two')
  await advanceTime(10_000)
  expect(onFinished).not.toHaveBeenCalled()
  last.close()
  await advanceTime(2000)
  expect(onFinished).toHaveBeenCalledOnce()

  askInForm(socket, 'three')
  void finishWorkAfterSessionEnd()?.then(onFinished)
  // Confirming the notice ends the wait without an answer from the user: the question is cancelled
  // and its window is closed by its label.
  notice.mock.lastCall?.[0].onOk?.()
  await advanceTime()
  expect(onFinished).toHaveBeenCalledTimes(2)
  expect(socket.sent.at(-1)).toMatchObject({ reply_event_id: 'three', data: { result_button: 'cancel' } })
  expect(closeWindow).toHaveBeenCalledWith(createWindow.mock.lastCall?.[0].label)
})

test("if the form of a running robot can't be opened, the question is cancelled with a warning", async () => {
  const notice = vi.spyOn(GlobalModal, 'warning').mockImplementation(vi.fn())
  const socket = await start('silence')
  createWindow.mockRejectedValueOnce(new Error('The address is too long'))
  askInForm(socket, 'one')
  // The rejected promise is handled asynchronously, so the `cancel` isn't sent until pending
  // promises have run.
  await advanceTime(0)
  expect(socket.sent).toMatchObject([{ reply_event_id: 'one', data: { result_button: 'cancel' } }])
  expect(notice).toHaveBeenCalledOnce()
})

test('if the connection to a run is lost, the answer of the user is sent after the reconnect', async () => {
  const socket = await start('run')
  const { reply } = askInForm(socket, 'one')
  socket.close()
  // The socket is closed, so the reply is queued and a new socket is created. `last()` therefore
  // returns another socket than `socket`, and its opening sends the reply.
  store.sendReplyMessage({ ...reply, data: {} })
  expect(FakeRunSocket.last().accept().sent).toMatchObject([{ reply_event_id: 'one' }])
})

test('the debugger stays at the breakpoint until the engine has accepted the next step', async () => {
  const socket = await start('debug')
  const data = { count: { value: 2, types: 'Int' } }
  socket.sendToClient({ line: 3, line_id: 'atom', process_id: 'sub', debug_data: { is_break: true, data } })
  store.nextStepDebug()
  // Without a `reply_event_id` this message can't confirm the step, so the position stays. The
  // next message repeats the `event_id` of the command and clears it.
  socket.sendToClient({ msg_str: 'a line without a reply' })
  expect([store.debugData, store.debugDataVar]).toEqual([{ atomId: 'atom', processId: 'sub', line: 3 }, data])

  socket.sendToClient({}, { reply_event_id: String(socket.sent[0]?.event_id) })
  store.breakPointDebug(false, [{ process_id: 'sub', line: 3 }])
  await advanceTime()
  expect([store.debugData, minimize.mock.calls]).toEqual([{}, []])
  expect(socket.sent.map(({ key }) => key)).toEqual(['next', 'clear_break'])
})

test.each(['in the same message', 'later'])(
  'after a step, the debugger shows the next breakpoint, even if the engine confirms the step %s',
  async (when) => {
    const socket = await start('debug')
    const breakAt = (line_id: string, frame = {}) =>
      socket.sendToClient({ line_id, debug_data: { is_break: true } }, frame)
    breakAt('first')
    store.nextStepDebug()
    const reply = { reply_event_id: String(socket.sent[0]?.event_id) }
    // In one message, the old position is cleared before the new one is set. If the confirmation
    // comes later, `debugData` is no longer the object from the time of the command, so it is
    // kept.
    breakAt('second', when === 'in the same message' ? reply : {})
    if (when === 'later') socket.sendToClient({}, reply)
    expect(store.debugData.atomId).toBe('second')
  },
)

test('if a variable contains null during a debug run, the debugger shows the value null', async () => {
  const socket = await start('debug')
  const data = { person: { value: { phone: null }, types: 'Dict' }, none: { value: null, types: 'Any' } }
  const unset = { status: null, log_type: null, msg_str: null, name: null, option: null, params: null }
  const frame = { ...unset, line_id: 'atom', process_id: null, debug_data: { is_break: true, data } }
  // Null fields at the top level are removed, so the position has no `processId`. The nulls inside
  // `debug_data` have to stay, because they are values of variables.
  Reflect.apply(socket.sendToClient, socket, [frame, { key: null, reply_event_id: null, uuid: null }])
  expect(store.debugDataVar).toEqual(data)
  expect(store.debugData).toEqual({ atomId: 'atom' })
})

test('if the connection to a run is lost, the user sees a warning and can still stop the run', async () => {
  const warning = vi.spyOn(message, 'warning').mockImplementation(vi.fn()).mockClear()
  await start('run')
  // All 4 reconnects succeed here, and yet they use up the limit: the fifth loss is final and
  // brings the warning.
  for (let count = 0; count < 4; count++) {
    FakeRunSocket.last().close()
    await advanceTime(10_000)
    FakeRunSocket.last().accept()
  }
  expect(warning).not.toHaveBeenCalled()
  FakeRunSocket.last().close()
  await advanceTime()
  expect([state(), maximize.mock.calls.length]).toEqual([['run', 'startSuccess'], 1])
  const attempts = FakeRunSocket.all.length
  await advanceTime(60_000)
  expect(FakeRunSocket.all.length, "the client doesn't try to reconnect after the warning").toBe(attempts)
  expect(warning).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('may still be running'))

  answers[STOP] = new Refusal('ended')
  answers[STATUS] = { running: false }
  await store.stopCurrentRun()
  expect([state(), errorToast.mock.calls]).toEqual([['free', 'stopSuccess'], []])
})

test('if the session expires, a debug run is stopped as soon as its open form is closed', async () => {
  vi.spyOn(GlobalModal, 'info').mockImplementation(vi.fn())
  const stop = vi.fn()
  answers[STOP] = stop
  const socket = await start('debug')
  const form = askInForm(socket, 'one')
  const ending = finishWorkAfterSessionEnd()
  // The stop request has to wait for the form even if it stays open for a minute. It follows
  // within 2 seconds after the form is closed, and is sent once.
  await advanceTime(60_000)
  expect(stop).not.toHaveBeenCalled()
  form.close()
  await advanceTime(2000)
  await ending
  expect(stop).toHaveBeenCalledExactlyOnceWith({ project_id: 'a' })
})

// The values after the answer are: whether record 1 still counts as being cancelled, the number of
// refreshes, the warnings, and the records that the list returns. After a refusal this list
// decides the warning: if it contains record 1, the robot runs on another computer; if it contains
// just record 2, the run has ended.
test.each([
  ['the engine has stopped the run', null, true, 2, []],
  [
    'the robot is running on another computer',
    new Refusal('ended'),
    false,
    1,
    [['The robot is not running on this computer']],
  ],
  [
    'the run has already ended',
    new Refusal('ended'),
    false,
    1,
    [['Task already ended']],
    [{ executeId: '2' }],
  ],
  ["the engine doesn't respond", new Error('dead'), false, 1, []],
])(
  'a run can be cancelled again only if the first attempt has failed: %s',
  async (_name, answer, isCancelling, refreshes, warnings, executing = [{ executeId: '1' }]) => {
    answers['/api/robot/robot-record/list'] = { records: executing }
    const warning = vi.spyOn(message, 'warning').mockImplementation(vi.fn()).mockClear()
    answers[STOP] = answer
    const records = useCancelRecordStore()
    const refresh = vi.fn()
    await records.cancelRecord({ result: 'robotSuccess', executeId: 2, robotId: 'a' }, refresh)
    await records.cancelRecord({ result: 'robotExecute', executeId: 1, robotId: 'a' }, refresh)
    await advanceTime(5000)
    // The record was cancelled with the number 1 and is looked up with the string, so both must
    // mean the same record.
    expect([records.isCancelling('1'), refresh.mock.calls.length]).toEqual([isCancelling, refreshes])
    expect(warning.mock.calls).toEqual(warnings)
  },
)
