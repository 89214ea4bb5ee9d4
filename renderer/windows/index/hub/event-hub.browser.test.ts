import { installFakeServer, Refusal } from '@/account/fake-service'
import { isRobotRunning, useUserStore } from '@/account/user-store'
import { workOwner } from '@/account/work-owner'
import { readEngineFile } from '@/api/engine/files'
import { useAppConfigStore } from '@/app/app-config'
import { useAppModeStore } from '@/app/app-mode-store'
import { EDITORPAGE } from '@/app/route-names'
import { enterSchedulingMode } from '@/app/scheduling-mode'
import { useUserSetting } from '@/app/settings/user-setting'
import { FakeRunSocket } from '@/automation/run/fake-run-socket'
import { useRunningStore } from '@/automation/run/running-store'
import { createDeferred } from '@/foundation/helpers/promises'
import { eventBus_default } from '@/foundation/page/event-bus'
import { ReportedError } from '@/foundation/page/failures'
import { getOpenModals } from '@/foundation/page/modals'
import { setRouter } from '@/foundation/page/navigation'
import { registerWorkInOtherWindow } from '@/foundation/page/other-window'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import { getBaseUrl } from '@/foundation/transport/env'
import { ConfigProvider, DatePicker } from '@/ui'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { informEngineOfSignIn, continueSchedulingMode } from '../inform-engine-of-sign-in'
import { handleMainProcessMessages } from './event-hub'

vi.mock('@/api/engine/files')

const listenEvent = vi.spyOn(utilsManager, 'listenEvent').mockReturnValue(() => {})
const invoke = vi.spyOn(utilsManager, 'invoke').mockResolvedValue(undefined)
const createWindow = vi.spyOn(windowManager, 'createWindow')
const log = vi.spyOn(console, 'log').mockReturnValue()

let windowActions: string[] = []
vi.spyOn(windowManager, 'showWindow').mockImplementation(async () => void windowActions.push('show'))
vi.spyOn(windowManager, 'maximizeWindow').mockImplementation(async () => windowActions.push('maximize') > 0)
vi.spyOn(windowManager, 'minimizeWindow').mockImplementation(() => void windowActions.push('minimize'))
vi.spyOn(windowManager, 'closeWindow').mockImplementation(
  (label) => void windowActions.push(`close ${label}`),
)
for (const event of ['batch-done', 'batch-close', 'get-elements', 'record-save'] as const) {
  eventBus_default.$on(event, (...args: unknown[]) =>
    windowActions.push([event, ...args.map((arg) => JSON.stringify(arg))].join(' ')),
  )
}

const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { path: '/', component: {} },
    { path: '/editor', name: EDITORPAGE, component: {} },
  ],
})
setRouter(router)

let requestedPaths: string[]

function sendToMainWindow(channel: string, payload: unknown): void {
  for (const [registeredChannel, listener] of listenEvent.mock.calls) {
    if (registeredChannel === channel) Reflect.apply(listener, null, [payload])
  }
}
const sendEngineEvent = (type: string, msg?: unknown) =>
  sendToMainWindow('scheduler-event', btoa(JSON.stringify({ type, msg })))

beforeEach(async () => {
  vi.clearAllMocks()
  windowActions = []
  requestedPaths = installFakeServer({ '/scheduler/executor/status': { running: false } })
  await router.push('/')
  const Hub = { setup: () => (handleMainProcessMessages(), () => null) }
  render(ConfigProvider, {
    slots: { default: () => h(Hub) },
    global: { plugins: [createPinia()], stubs: { transition: false } },
  })
})
afterEach(() => {
  vi.useRealTimers()
  for (const modal of [...getOpenModals()]) modal.remove()
})

const closedRunWindows = ['close logwin', 'close userform', 'close multichat']

test.each([
  ['normal', 'executor_end', undefined, [...closedRunWindows, 'show', 'maximize']],
  ['scheduling', 'executor_end', {}, closedRunWindows],
  ['normal', 'edit_show_hide', { type: 'hide' }, ['minimize']],
  ['normal', 'edit_show_hide', { type: 'show' }, ['show', 'maximize']],
  ['scheduling', 'edit_show_hide', { type: 'show' }, []],
  ['normal', 'edit_show_hide', undefined, []],
  ['normal', 'sub_window', { action: 'close', name: 'userform' }, ['close logwin']],
] as const)(
  'in %s mode, the engine event %s with the data %j causes these window actions: %j',
  async (mode, type, msg, expected) => {
    useAppModeStore().setAppMode(mode)
    vi.useFakeTimers()
    sendEngineEvent(type, msg)
    await vi.advanceTimersByTimeAsync(0)
    expect(windowActions).toEqual(expected)
  },
)

const actionsAfterBatch = ['batch-close', 'get-elements', 'show']

test.each([
  [
    'batch',
    'save',
    { elementId: '1', name: 'Prices' },
    ['batch-done {"data":"1","value":"Prices"}', ...actionsAfterBatch],
  ],
  ['batch', 'save', { elementId: '1', noEmit: 'true' }, actionsAfterBatch],
  ['batch', 'close', undefined, actionsAfterBatch],
  ['record', 'save', [1], ['record-save [1]']],
  ['record', 'close', undefined, ['close record-menu', 'close record', 'show']],
  ['record-menu', 'close', undefined, []],
])(
  'if the window %s sends the message %s with the data %j, the main window performs the actions %j',
  (from, type, data, expected) => {
    sendToMainWindow('w2w', { from, type, data })
    expect(windowActions).toEqual(expected)
  },
)

test('the answers and the URL of a user form are not written to the console', () => {
  sendToMainWindow('w2w', { from: 'userform', type: 'userFormSave', data: { data: { password: 'secret' } } })
  sendEngineEvent('sub_window', {
    action: 'open',
    name: 'userform',
    params: { option: 'secret & more' },
    top: true,
    width: '500',
  })
  expect(JSON.stringify(log.mock.calls)).not.toContain('secret')
  expect(createWindow.mock.lastCall?.[0]).toMatchObject({
    url: `${location.origin}/userform.html?option=secret+%26+more&unheard=1&unasked=1`,
    alwaysOnTop: false,
    width: 500,
  })
})

test.each([
  ['F6', 'F6'],
  ['点击设置按键', null],
])(
  'if the stored shortcut for stopping a run is "%s", the URL parameter stopRunText of the log window is %s',
  (text, keys) => {
    const settings = useUserSetting()
    settings.userSetting = { ...settings.userSetting, shortcutConfig: { stopRun: { value: 'F6', text } } }
    sendEngineEvent('sub_window', { action: 'open', name: 'logwin', params: {} })
    const { searchParams } = new URL(createWindow.mock.lastCall?.[0].url ?? '')
    expect(searchParams.get('stopRunText')).toBe(keys)
  },
)

const trayChanges = () => invoke.mock.calls.map(([, change]) => change)
const createTrayStatus = (status: string) => ({ mode: 'scheduling', status })

test.each([
  ['stop_task', '/scheduler/executor/stop_list', createTrayStatus('idle'), 'scheduling'],
  ['exit_scheduling_mode', '/scheduler/terminal/end', { mode: 'normal' }, 'normal'],
])(
  'after the tray command %s, the tray menu changes only if the engine has accepted the command',
  async (command, path, change, mode) => {
    const answers: Record<string, unknown> = { [path]: new Refusal('Not now') }
    installFakeServer(answers)
    useAppModeStore().setAppMode('scheduling')
    sendToMainWindow(command, {})
    await expect.element(page.getByText('Not now')).toBeVisible()
    expect([trayChanges(), useAppModeStore().appMode]).toEqual([[], 'scheduling'])
    // The main window is shown, so that the user can read the error message.
    expect(windowActions).toEqual(['show'])

    answers[path] = null
    sendToMainWindow(command, {})
    await expect.poll(trayChanges).toEqual([change])
    expect(useAppModeStore().appMode).toBe(mode)
  },
)

test('if the engine restarts in scheduling mode, the client starts this mode again in the new engine', async () => {
  const notify = '/trigger/task/notify'
  const start = '/scheduler/terminal/start'
  const answers: Record<string, unknown> = { [notify]: new Error('Network Error') }
  requestedPaths = installFakeServer(answers)
  useUserStore().currentUserInfo = { name: 'Demo', loginName: 'demo', phone: '' }
  await enterSchedulingMode({ options: { start_watch: true }, owner: workOwner.id() })
  sendEngineEvent('terminal_status', { type: 'busy' })
  vi.useFakeTimers()
  sendEngineEvent('sync_cancel', { route_port: 4711 })
  expect(getBaseUrl()).toBe('http://localhost:4711')
  localStorage.removeItem('route_port')
  expect(trayChanges()).toEqual(['idle', 'busy', 'idle'].map(createTrayStatus))

  await vi.advanceTimersByTimeAsync(1000)
  answers[notify] = null
  await vi.advanceTimersByTimeAsync(5000)
  expect(requestedPaths).toEqual([start, notify, notify, start])
  expect(trayChanges()).toHaveLength(3)

  // The session has expired, so the sign-in page opens. Scheduling mode continues after the next sign-in.
  answers[start] = new Refusal('Session ended', '401')
  navigation.addEventListener('navigate', (event) => event.preventDefault(), { once: true })
  sendEngineEvent('sync_cancel', { route_port: 4711 })
  await vi.advanceTimersByTimeAsync(1000)
  expect(useAppModeStore().appMode).toBe('scheduling')

  answers[start] = new Refusal('No licence')
  sendEngineEvent('sync_cancel', { route_port: 4711 })
  await vi.advanceTimersByTimeAsync(1000)
  expect(trayChanges().at(-1)).toEqual({ mode: 'normal' })
  expect(useAppModeStore().appMode).toBe('normal')
})

test("the client continues scheduling mode only after the user's account has been loaded", async () => {
  const user = useUserStore()
  user.currentUserInfo = { name: 'Demo', loginName: 'demo', phone: '' }
  await enterSchedulingMode({ options: { start_watch: true }, owner: workOwner.id() })
  const known = user.currentUserInfo
  user.currentUserInfo = undefined
  const find = vi.spyOn(workOwner, 'find').mockRejectedValue(new ReportedError('Not now'))
  requestedPaths.length = 0
  await informEngineOfSignIn()
  expect(requestedPaths).toEqual(['/trigger/task/notify'])
  user.currentUserInfo = known
  await continueSchedulingMode()
  expect(requestedPaths).toEqual(['/trigger/task/notify', '/scheduler/terminal/start'])
  find.mockRestore()
})

const question = { name: 'userform', option: {} }

test.each([
  ['normal', 'the user', true],
  ['scheduling', 'the engine', false],
] as const)(
  'if the end of run A is reported after run B has started, run B continues (%s mode, started by %s)',
  async (mode, _how, isOwn) => {
    vi.stubGlobal('WebSocket', FakeRunSocket)
    const status = { running: true }
    installFakeServer({
      '/scheduler/executor/run': { addr: 'ws://engine/run' },
      '/scheduler/executor/status': status,
    })
    useAppModeStore().setAppMode(mode)
    const running = useRunningStore()
    async function start(robot: string): Promise<FakeRunSocket> {
      if (isOwn) await running.start('run', { project_id: robot, project_name: robot })
      else running.connectToEngineRun(robot, `ws://engine/${robot}`)
      return FakeRunSocket.last().accept()
    }
    const first = await start('a')
    if (isOwn) await running.stop('a')
    else first.sendToClient({ status: 'task_end' })
    const second = await start('b')
    second.sendToClient(question, { key: 'sub_window', event_id: 'one' })
    await vi.waitFor(() => expect(createWindow).toHaveBeenCalledOnce())
    const before = running.running
    windowActions = []
    sendEngineEvent('executor_end')
    sendEngineEvent('executor_end')
    await isRobotRunning()
    expect([running.running, windowActions]).toEqual([before, []])

    status.running = false
    await expect.poll(() => windowActions.slice(0, 3), { timeout: 3000 }).toEqual(closedRunWindows)
    // The run only ends after some seconds, because its last events may arrive late.
    await expect.poll(() => running.running, { timeout: 7000 }).toBe('free')
    vi.unstubAllGlobals()
  },
)

test.each([
  ['incomplete', {}],
  ['empty', null],
  ['unavailable', new Error('Network Error')],
])(
  "if a run ends, the main window appears again even if the engine's status is %s",
  async (_name, status) => {
    installFakeServer({ '/scheduler/executor/status': status })
    sendEngineEvent('executor_end')
    await expect.poll(() => windowActions).toEqual([...closedRunWindows, 'show', 'maximize'])
  },
)

test('if the user is picking an element when a run ends, the main window stays hidden', async () => {
  const stopPicking = registerWorkInOtherWindow()
  sendEngineEvent('executor_end')
  await expect.poll(() => windowActions).toEqual(closedRunWindows)
  stopPicking()
  sendEngineEvent('executor_end')
  await expect.poll(() => windowActions.at(-1)).toBe('maximize')
})

test("if the engine opens a user form for a run, the user's answer is sent to this run", async () => {
  vi.stubGlobal('WebSocket', FakeRunSocket)
  installFakeServer({ '/scheduler/executor/run': { addr: 'ws://engine/run' } })
  await useRunningStore().start('run', { project_id: 'a', project_name: 'a' })
  const socket = FakeRunSocket.last().accept()
  const reply = { reply_event_id: 'one' }
  sendEngineEvent('sub_window', {
    action: 'open',
    name: 'userform',
    params: { reply: JSON.stringify(reply) },
  })
  expect(createWindow.mock.lastCall?.[0].url).not.toContain('unheard')
  sendToMainWindow('w2w', { from: 'userform', type: 'userFormSave', data: { ...reply, data: { amount: 3 } } })
  expect(socket.sent).toMatchObject([{ reply_event_id: 'one', data: { amount: 3 } }])
  vi.unstubAllGlobals()
})

test('if the engine reports an unchanged port during a run, the windows of the run stay open', async () => {
  localStorage.setItem('route_port', '4711')
  const status = { running: true }
  installFakeServer({ '/scheduler/executor/status': status })
  sendEngineEvent('sync_cancel', { route_port: 4711 })
  await isRobotRunning()
  expect(windowActions).toEqual([])
  status.running = false
  sendEngineEvent('sync_cancel', { route_port: 4711 })
  await expect.poll(() => windowActions).toEqual(closedRunWindows)
  localStorage.removeItem('route_port')
})

test('if the engine restarts during a run in scheduling mode, the main window stays hidden', async () => {
  vi.stubGlobal('WebSocket', FakeRunSocket)
  useAppModeStore().setAppMode('scheduling')
  useRunningStore().connectToEngineRun('a', 'ws://engine/scheduled')
  FakeRunSocket.last().accept().sendToClient(question, { key: 'sub_window', event_id: 'one' })
  windowActions = []
  sendEngineEvent('sync_cancel', { route_port: 4712 })
  await expect.element(page.getByText('The connection to the engine was lost')).toBeVisible()
  expect(windowActions).toEqual([...closedRunWindows, expect.stringContaining('close userform-')])
  localStorage.removeItem('route_port')
  vi.unstubAllGlobals()
})

test('if the client shows a run but the engine reports that no robot is running, the client ends this run', async () => {
  vi.stubGlobal('WebSocket', FakeRunSocket)
  localStorage.setItem('route_port', '4711')
  const answer = createDeferred<unknown>()
  const status = { running: true }
  installFakeServer({ '/scheduler/executor/run': answer.promise, '/scheduler/executor/status': status })
  const running = useRunningStore()
  windowActions = []
  const started = running.start('run', { project_id: 'a', project_name: 'A' })
  sendEngineEvent('sync_cancel', { route_port: 4711 })
  expect(windowActions).toEqual([])
  answer.resolve({ addr: 'ws://engine/run' })
  await started
  FakeRunSocket.last().accept()
  await expect.poll(() => windowActions).toEqual(['minimize'])
  sendEngineEvent('sync_cancel', { route_port: 4711 })
  await isRobotRunning()
  expect([running.running, windowActions]).toEqual(['run', ['minimize']])

  status.running = false
  sendEngineEvent('sync_cancel', { route_port: 4711 })
  await expect.poll(() => running.running).toBe('free')
  expect(windowActions).toEqual(expect.arrayContaining(closedRunWindows))
  localStorage.removeItem('route_port')
  vi.unstubAllGlobals()
})

test('if a progress message of an update is invalid JSON, the client keeps the previous progress', () => {
  sendToMainWindow('update-available', '{"version":"2.0.0"}')
  sendToMainWindow('download-progress', '{"percent":40}')
  sendToMainWindow('download-progress', '{"per')
  expect(useAppConfigStore().updaterState).toMatchObject({
    manifest: { version: '2.0.0' },
    progress: { percent: 40 },
  })
})

test('if the user clicks "Stop this run" in the countdown of a scheduled task, its next start is cancelled', async () => {
  const cancelled = vi.fn()
  installFakeServer({ '/scheduler/crontab/cancel': cancelled })
  const sendCountdown = (task_name: string, count_down: unknown) => {
    const details = JSON.stringify({ task_name, count_down }).slice(1)
    sendToMainWindow(
      'scheduler-event',
      btoa(`{"type":"crontab","msg":{"task_id":1234567890123456789,${details}}`),
    )
  }
  sendCountdown('Soon', 0.5)
  sendCountdown('Late', '60')
  sendCountdown('Never', 'soon')
  sendCountdown('Now', 0)
  await expect.element(page.getByText('Late')).toBeVisible()
  await expect.poll(() => page.getByRole('dialog').elements()).toHaveLength(1)
  await expect.element(page.getByText(/^5\ds$/)).toBeVisible()

  await page.getByRole('button', { name: 'Stop this run' }).click()
  await expect.element(page.getByText('Scheduled task stopped')).toBeVisible()
  expect(cancelled).toHaveBeenCalledExactlyOnceWith({ task_id: '1234567890123456789' })
})

test('if several tasks are about to start while an alert is open, the user can cancel each start', async () => {
  const cancelled = vi.fn()
  installFakeServer({ '/scheduler/crontab/cancel': cancelled })
  const tasks = ['One', 'Two', 'Three', 'Four', 'Five', 'Six', 'Seven']
  await page.viewport(1280, 750)
  for (const name of tasks) sendEngineEvent('crontab', { task_id: name, task_name: name, count_down: 60 })
  await expect.poll(() => page.getByRole('dialog').elements()).toHaveLength(tasks.length)
  const masks = [...document.querySelectorAll('.ant-modal-mask')]
  expect(masks.filter((mask) => mask.checkVisibility())).toHaveLength(1)
  sendEngineEvent('alert', { type: 'normal', msg: 'The disk is full' })
  await expect.element(page.getByText('The disk is full')).toBeVisible()
  for (const name of tasks) {
    await page.getByRole('dialog').filter({ hasText: name }).getByRole('button').click()
    await expect.poll(() => cancelled).toHaveBeenLastCalledWith({ task_id: name })
  }
})

test('if several alerts are open, each click on "Got it" closes only one alert', async () => {
  render({ render: () => h('input', { title: 'Name' }) })
  const field = page.getByTitle('Name')
  await field.click()
  const countDialogs = () => page.getByRole('dialog').elements().length
  for (let count = 1; count <= 12; count++) {
    const alert = { type: 'normal', msg: `Disk ${count} is full` }
    sendEngineEvent('alert', alert)
    sendEngineEvent('alert', alert)
    await expect.poll(countDialogs).toBe(count)
  }
  await userEvent.keyboard('Two words{Enter}')
  for (let left = 11; left >= 0; left--) {
    await page.getByRole('button', { name: 'Got it' }).last().click()
    await expect.poll(countDialogs).toBe(left)
  }
  await userEvent.keyboard(' more')
  await expect.element(field).toHaveValue('Two words more')

  sendEngineEvent('alert', { type: 'normal', msg: 'Disk 1 is full' })
  await expect.poll(countDialogs).toBe(1)
})

test('the log opens after a run, unless the user has already seen the log in the editor', async () => {
  vi.mocked(readEngineFile).mockResolvedValue(new Blob(['{"data":{"msg_str":"the last line"}}']))
  vi.stubGlobal('WebSocket', FakeRunSocket)
  installFakeServer({ '/scheduler/executor/run': { addr: 'ws://engine/run' } })
  async function runInEditor() {
    await router.push('/editor')
    await useRunningStore().start('run', { project_id: 'a', project_name: 'a' })
    sendEngineEvent('log_report', { log_path: 'early.log' })
    await useRunningStore().stop('a')
    await router.push('/')
  }

  await runInEditor()
  sendEngineEvent('log_report', { log_path: 'shown-in-the-editor.log' })

  vi.useFakeTimers({ toFake: ['setTimeout'] })
  await runInEditor()
  vi.advanceTimersByTime(10_000)
  vi.useRealTimers()
  sendEngineEvent('log_report', { log_path: 'last.log' })
  await expect.element(page.getByText('the last line')).toBeVisible()
  expect(vi.mocked(readEngineFile).mock.calls).toEqual([['last.log']])
  vi.unstubAllGlobals()
})

test('if the log of a run opens while the user types in a field, the focus stays in this field', async () => {
  vi.mocked(readEngineFile).mockResolvedValue(new Blob(['{"data":{"msg_str":"the last line"}}']))
  const onDateChange = vi.fn()
  render({ render: () => h(DatePicker, { 'onUpdate:value': onDateChange }) })
  const field = page.getByRole('textbox')
  const line = page.getByText('the last line')
  async function endRun(): Promise<void> {
    sendEngineEvent('log_report', { log_path: 'scheduled.log' })
    await expect.element(line).toBeVisible()
    // Ant Design Vue moves the focus to a dialog when the dialog's opening animation has ended. So wait until
    // the animation has ended.
    await expect.poll(() => document.querySelector('.ant-modal[class*="-enter"]')).toBeNull()
  }
  async function closeLog(): Promise<void> {
    await page.getByRole('button', { name: 'Close', exact: true }).click()
    await expect.element(line).not.toBeInTheDocument()
  }

  await field.click()
  await userEvent.keyboard('2099-')
  await endRun()
  await userEvent.keyboard('11-2')
  await closeLog()
  await userEvent.keyboard('3{Enter}')
  expect(onDateChange.mock.calls).toEqual([['2099-11-23']])

  await endRun()
  await line.click()
  await expect.element(page.getByRole('rowgroup')).toHaveFocus()
  await closeLog()
  await expect.element(field).toHaveFocus()
})

test("if a recording can't be saved because no editor is open, the recorder is shown again", () => {
  const sendFromRecorder = (type: string, data: unknown) =>
    sendToMainWindow('w2w', { from: 'record', type, data })
  const emitTo = vi.spyOn(windowManager, 'emitTo')
  eventBus_default.$off('record-save')
  sendFromRecorder('save', [1])
  expect(windowActions).toEqual([])
  expect(emitTo).toHaveBeenCalledWith(expect.objectContaining({ target: 'record', type: 'show-again' }))
  sendFromRecorder('close', '')
  expect(windowActions).toContain('close record')
})
