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

let moves: string[] = []
vi.spyOn(windowManager, 'showWindow').mockImplementation(async () => void moves.push('show'))
vi.spyOn(windowManager, 'maximizeWindow').mockImplementation(async () => moves.push('maximize') > 0)
vi.spyOn(windowManager, 'minimizeWindow').mockImplementation(() => void moves.push('minimize'))
vi.spyOn(windowManager, 'closeWindow').mockImplementation((label) => void moves.push(`close ${label}`))
for (const event of ['batch-done', 'batch-close', 'get-elements', 'record-save'] as const) {
  eventBus_default.$on(event, (...args: unknown[]) =>
    moves.push([event, ...args.map((arg) => JSON.stringify(arg))].join(' ')),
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

let asked: string[]

function push(channel: string, payload: unknown): void {
  for (const [heard, listener] of listenEvent.mock.calls) {
    if (heard === channel) Reflect.apply(listener, null, [payload])
  }
}
const emit = (type: string, msg?: unknown) => push('scheduler-event', btoa(JSON.stringify({ type, msg })))

beforeEach(async () => {
  vi.clearAllMocks()
  moves = []
  asked = installFakeServer({ '/scheduler/executor/status': { running: false } })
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

const closings = ['close logwin', 'close userform', 'close multichat']

test.each([
  ['normal', 'executor_end', undefined, [...closings, 'show', 'maximize']],
  ['scheduling', 'executor_end', {}, closings],
  ['normal', 'edit_show_hide', { type: 'hide' }, ['minimize']],
  ['normal', 'edit_show_hide', { type: 'show' }, ['show', 'maximize']],
  ['scheduling', 'edit_show_hide', { type: 'show' }, []],
  ['normal', 'edit_show_hide', undefined, []],
  ['normal', 'sub_window', { action: 'close', name: 'userform' }, ['close logwin']],
] as const)('in %s mode, %s with %j moves the windows so: %j', async (mode, type, msg, expected) => {
  useAppModeStore().setAppMode(mode)
  vi.useFakeTimers()
  emit(type, msg)
  await vi.advanceTimersByTimeAsync(0)
  expect(moves).toEqual(expected)
})

const batchClosed = ['batch-close', 'get-elements', 'show']

test.each([
  [
    'batch',
    'save',
    { elementId: '1', name: 'Prices' },
    ['batch-done {"data":"1","value":"Prices"}', ...batchClosed],
  ],
  ['batch', 'save', { elementId: '1', noEmit: 'true' }, batchClosed],
  ['batch', 'close', undefined, batchClosed],
  ['record', 'save', [1], ['record-save [1]']],
  ['record', 'close', undefined, ['close record-menu', 'close record', 'show']],
  ['record-menu', 'close', undefined, []],
])('the window %s says %s with %j', (from, type, data, expected) => {
  push('w2w', { from, type, data })
  expect(moves).toEqual(expected)
})

test("neither a form's answer nor its address is logged", () => {
  push('w2w', { from: 'userform', type: 'userFormSave', data: { data: { password: 'secret' } } })
  emit('sub_window', {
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
])('if the stored stop shortcut is "%s", the log window gets %s', (text, keys) => {
  const settings = useUserSetting()
  settings.userSetting = { ...settings.userSetting, shortcutConfig: { stopRun: { value: 'F6', text } } }
  emit('sub_window', { action: 'open', name: 'logwin', params: {} })
  const { searchParams } = new URL(createWindow.mock.lastCall?.[0].url ?? '')
  expect(searchParams.get('stopRunText')).toBe(keys)
})

const trayChanges = () => invoke.mock.calls.map(([, change]) => change)
const inTray = (status: string) => ({ mode: 'scheduling', status })

test.each([
  ['stop_task', '/scheduler/executor/stop_list', inTray('idle'), 'scheduling'],
  ['exit_scheduling_mode', '/scheduler/terminal/end', { mode: 'normal' }, 'normal'],
])('on %s the tray changes once the engine has agreed', async (command, path, change, mode) => {
  const answers: Record<string, unknown> = { [path]: new Refusal('Not now') }
  installFakeServer(answers)
  useAppModeStore().setAppMode('scheduling')
  push(command, {})
  await expect.element(page.getByText('Not now')).toBeVisible()
  expect([trayChanges(), useAppModeStore().appMode]).toEqual([[], 'scheduling'])
  // The main window is shown, so that the user can read the error message.
  expect(moves).toEqual(['show'])

  answers[path] = null
  push(command, {})
  await expect.poll(trayChanges).toEqual([change])
  expect(useAppModeStore().appMode).toBe(mode)
})

test('an engine that starts anew is followed, and learns who is there, also when it hears late', async () => {
  const notify = '/trigger/task/notify'
  const start = '/scheduler/terminal/start'
  const answers: Record<string, unknown> = { [notify]: new Error('Network Error') }
  asked = installFakeServer(answers)
  useUserStore().currentUserInfo = { name: 'Demo', loginName: 'demo', phone: '' }
  await enterSchedulingMode({ options: { start_watch: true }, owner: workOwner.id() })
  emit('terminal_status', { type: 'busy' })
  vi.useFakeTimers()
  emit('sync_cancel', { route_port: 4711 })
  expect(getBaseUrl()).toBe('http://localhost:4711')
  localStorage.removeItem('route_port')
  expect(trayChanges()).toEqual(['idle', 'busy', 'idle'].map(inTray))

  await vi.advanceTimersByTimeAsync(1000)
  answers[notify] = null
  await vi.advanceTimersByTimeAsync(5000)
  expect(asked).toEqual([start, notify, notify, start])
  expect(trayChanges()).toHaveLength(3)

  // The session has expired, so the sign-in page opens. Scheduling mode continues after the next sign-in.
  answers[start] = new Refusal('Session ended', '401')
  navigation.addEventListener('navigate', (event) => event.preventDefault(), { once: true })
  emit('sync_cancel', { route_port: 4711 })
  await vi.advanceTimersByTimeAsync(1000)
  expect(useAppModeStore().appMode).toBe('scheduling')

  answers[start] = new Refusal('No licence')
  emit('sync_cancel', { route_port: 4711 })
  await vi.advanceTimersByTimeAsync(1000)
  expect(trayChanges().at(-1)).toEqual({ mode: 'normal' })
  expect(useAppModeStore().appMode).toBe('normal')
})

test('scheduling mode goes on as soon as it is known who has signed in', async () => {
  const user = useUserStore()
  user.currentUserInfo = { name: 'Demo', loginName: 'demo', phone: '' }
  await enterSchedulingMode({ options: { start_watch: true }, owner: workOwner.id() })
  const known = user.currentUserInfo
  user.currentUserInfo = undefined
  const find = vi.spyOn(workOwner, 'find').mockRejectedValue(new ReportedError('Not now'))
  asked.length = 0
  await informEngineOfSignIn()
  expect(asked).toEqual(['/trigger/task/notify'])
  user.currentUserInfo = known
  await continueSchedulingMode()
  expect(asked).toEqual(['/trigger/task/notify', '/scheduler/terminal/start'])
  find.mockRestore()
})

const question = { name: 'userform', option: {} }

test.each([
  ['normal', 'started here', true],
  ['scheduling', 'started by the engine', false],
] as const)(
  'in %s mode, a run %s goes on when the end of the one before is told late, and once more',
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
    moves = []
    emit('executor_end')
    emit('executor_end')
    await isRobotRunning()
    expect([running.running, moves]).toEqual([before, []])

    status.running = false
    await expect.poll(() => moves.slice(0, 3), { timeout: 3000 }).toEqual(closings)
    // The run only ends after some seconds, because its last events may arrive late.
    await expect.poll(() => running.running, { timeout: 7000 }).toBe('free')
    vi.unstubAllGlobals()
  },
)

test.each([
  ['no running', {}],
  ['no data', null],
  ['no answer', new Error('Network Error')],
])(
  'the end of a run shows the main window although the engine gives %s about its status',
  async (_name, status) => {
    installFakeServer({ '/scheduler/executor/status': status })
    emit('executor_end')
    await expect.poll(() => moves).toEqual([...closings, 'show', 'maximize'])
  },
)

test('the news of an end brings the window back, unless a picker is at work', async () => {
  const stopPicking = registerWorkInOtherWindow()
  emit('executor_end')
  await expect.poll(() => moves).toEqual(closings)
  stopPicking()
  emit('executor_end')
  await expect.poll(() => moves.at(-1)).toBe('maximize')
})

test('the answer to a form that the engine has opened by itself goes to the connected run', async () => {
  vi.stubGlobal('WebSocket', FakeRunSocket)
  installFakeServer({ '/scheduler/executor/run': { addr: 'ws://engine/run' } })
  await useRunningStore().start('run', { project_id: 'a', project_name: 'a' })
  const socket = FakeRunSocket.last().accept()
  const reply = { reply_event_id: 'one' }
  emit('sub_window', { action: 'open', name: 'userform', params: { reply: JSON.stringify(reply) } })
  expect(createWindow.mock.lastCall?.[0].url).not.toContain('unheard')
  push('w2w', { from: 'userform', type: 'userFormSave', data: { ...reply, data: { amount: 3 } } })
  expect(socket.sent).toMatchObject([{ reply_event_id: 'one', data: { amount: 3 } }])
  vi.unstubAllGlobals()
})

test('an engine that tells its port again during a scheduled run has not started anew', async () => {
  localStorage.setItem('route_port', '4711')
  const status = { running: true }
  installFakeServer({ '/scheduler/executor/status': status })
  emit('sync_cancel', { route_port: 4711 })
  await isRobotRunning()
  expect(moves).toEqual([])
  status.running = false
  emit('sync_cancel', { route_port: 4711 })
  await expect.poll(() => moves).toEqual(closings)
  localStorage.removeItem('route_port')
})

test('the main window stays hidden in scheduling mode when the engine dies with a question open', async () => {
  vi.stubGlobal('WebSocket', FakeRunSocket)
  useAppModeStore().setAppMode('scheduling')
  useRunningStore().connectToEngineRun('a', 'ws://engine/scheduled')
  FakeRunSocket.last().accept().sendToClient(question, { key: 'sub_window', event_id: 'one' })
  moves = []
  emit('sync_cancel', { route_port: 4712 })
  await expect.element(page.getByText('The connection to the engine was lost')).toBeVisible()
  expect(moves).toEqual([...closings, expect.stringContaining('close userform-')])
  localStorage.removeItem('route_port')
  vi.unstubAllGlobals()
})

test('an engine that tells its port again keeps its run; one that has taken the place of another does not', async () => {
  vi.stubGlobal('WebSocket', FakeRunSocket)
  localStorage.setItem('route_port', '4711')
  const answer = createDeferred<unknown>()
  const status = { running: true }
  installFakeServer({ '/scheduler/executor/run': answer.promise, '/scheduler/executor/status': status })
  const running = useRunningStore()
  moves = []
  const started = running.start('run', { project_id: 'a', project_name: 'A' })
  emit('sync_cancel', { route_port: 4711 })
  expect(moves).toEqual([])
  answer.resolve({ addr: 'ws://engine/run' })
  await started
  FakeRunSocket.last().accept()
  await expect.poll(() => moves).toEqual(['minimize'])
  emit('sync_cancel', { route_port: 4711 })
  await isRobotRunning()
  expect([running.running, moves]).toEqual(['run', ['minimize']])

  status.running = false
  emit('sync_cancel', { route_port: 4711 })
  await expect.poll(() => running.running).toBe('free')
  expect(moves).toEqual(expect.arrayContaining(closings))
  localStorage.removeItem('route_port')
  vi.unstubAllGlobals()
})

test('a download is followed past a record that is no JSON', () => {
  push('update-available', '{"version":"2.0.0"}')
  push('download-progress', '{"percent":40}')
  push('download-progress', '{"per')
  expect(useAppConfigStore().updaterState).toMatchObject({
    manifest: { version: '2.0.0' },
    progress: { percent: 40 },
  })
})

test('a count-down ends by itself, whatever its number; its button calls the task off', async () => {
  const cancelled = vi.fn()
  installFakeServer({ '/scheduler/crontab/cancel': cancelled })
  const announce = (task_name: string, count_down: unknown) => {
    const details = JSON.stringify({ task_name, count_down }).slice(1)
    push('scheduler-event', btoa(`{"type":"crontab","msg":{"task_id":1234567890123456789,${details}}`))
  }
  announce('Soon', 0.5)
  announce('Late', '60')
  announce('Never', 'soon')
  announce('Now', 0)
  await expect.element(page.getByText('Late')).toBeVisible()
  await expect.poll(() => page.getByRole('dialog').elements()).toHaveLength(1)
  await expect.element(page.getByText(/^5\ds$/)).toBeVisible()

  await page.getByRole('button', { name: 'Stop this run' }).click()
  await expect.element(page.getByText('Scheduled task stopped')).toBeVisible()
  expect(cancelled).toHaveBeenCalledExactlyOnceWith({ task_id: '1234567890123456789' })
})

test('each of several count-downs can be stopped, and together they darken the page once', async () => {
  const cancelled = vi.fn()
  installFakeServer({ '/scheduler/crontab/cancel': cancelled })
  const tasks = ['One', 'Two', 'Three', 'Four', 'Five']
  for (const name of tasks) emit('crontab', { task_id: name, task_name: name, count_down: 60 })
  await expect.poll(() => page.getByRole('dialog').elements()).toHaveLength(tasks.length)
  const masks = [...document.querySelectorAll('.ant-modal-mask')]
  expect(masks.filter((mask) => mask.checkVisibility())).toHaveLength(1)
  for (const name of tasks) {
    await page.getByRole('dialog').filter({ hasText: name }).getByRole('button').click()
    await expect.poll(() => cancelled).toHaveBeenLastCalledWith({ task_id: name })
  }
})

test('of many alerts each press closes one, and none takes what is typed meanwhile', async () => {
  render({ render: () => h('input', { title: 'Name' }) })
  const field = page.getByTitle('Name')
  await field.click()
  const shown = () => page.getByRole('dialog').elements().length
  for (let count = 1; count <= 12; count++) {
    const alert = { type: 'normal', msg: `Disk ${count} is full` }
    emit('alert', alert)
    emit('alert', alert)
    await expect.poll(shown).toBe(count)
  }
  await userEvent.keyboard('Two words{Enter}')
  for (let left = 11; left >= 0; left--) {
    await page.getByRole('button', { name: 'Got it' }).last().click()
    await expect.poll(shown).toBe(left)
  }
  await userEvent.keyboard(' more')
  await expect.element(field).toHaveValue('Two words more')

  emit('alert', { type: 'normal', msg: 'Disk 1 is full' })
  await expect.poll(shown).toBe(1)
})

test("a run's log opens after it, but not over the editor", async () => {
  vi.mocked(readEngineFile).mockResolvedValue(new Blob(['{"data":{"msg_str":"the last line"}}']))
  vi.stubGlobal('WebSocket', FakeRunSocket)
  installFakeServer({ '/scheduler/executor/run': { addr: 'ws://engine/run' } })
  async function runInEditor() {
    await router.push('/editor')
    await useRunningStore().start('run', { project_id: 'a', project_name: 'a' })
    emit('log_report', { log_path: 'early.log' })
    await useRunningStore().stop('a')
    await router.push('/')
  }

  await runInEditor()
  emit('log_report', { log_path: 'shown-in-the-editor.log' })

  vi.useFakeTimers({ toFake: ['setTimeout'] })
  await runInEditor()
  vi.advanceTimersByTime(10_000)
  vi.useRealTimers()
  emit('log_report', { log_path: 'last.log' })
  await expect.element(page.getByText('the last line')).toBeVisible()
  expect(vi.mocked(readEngineFile).mock.calls).toEqual([['last.log']])
  vi.unstubAllGlobals()
})

test("a run's log leaves the keyboard to whoever types, until they turn to it", async () => {
  vi.mocked(readEngineFile).mockResolvedValue(new Blob(['{"data":{"msg_str":"the last line"}}']))
  const onDay = vi.fn()
  render({ render: () => h(DatePicker, { 'onUpdate:value': onDay }) })
  const field = page.getByRole('textbox')
  const line = page.getByText('the last line')
  async function endRun(): Promise<void> {
    emit('log_report', { log_path: 'scheduled.log' })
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
  expect(onDay.mock.calls).toEqual([['2099-11-23']])

  await endRun()
  await line.click()
  await expect.element(page.getByRole('rowgroup')).toHaveFocus()
  await closeLog()
  await expect.element(field).toHaveFocus()
})

test('a recorder whose editor has gone keeps its steps until there is one, or until it is closed', () => {
  const say = (type: string, data: unknown) => push('w2w', { from: 'record', type, data })
  const emitTo = vi.spyOn(windowManager, 'emitTo')
  eventBus_default.$off('record-save')
  say('save', [1])
  expect(moves).toEqual([])
  expect(emitTo).toHaveBeenCalledWith(expect.objectContaining({ target: 'record', type: 'show-again' }))
  say('close', '')
  expect(moves).toContain('close record')
})
