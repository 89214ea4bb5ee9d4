import { Refusal } from '@/account/fake-service'
import type { StoredTask } from '@/api/console/tasks'
import { useUserStore } from '@/account/user-store'
import { getOpenModals } from '@/foundation/page/modals'
import { storeAndReportPageWork } from '@/foundation/page/unsaved-work'
import { createDeferred } from '@/foundation/helpers/promises'
import { showTestPage } from '@/account/test-page'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { taskEditorModal } from './form/task-editor-modal'
import { mailAccountModal } from './mail/mail-account-modal'
import { mailListModal } from './mail/mail-list-modal'
import { queueModal } from './queue/queue-modal'
import TaskListManagement from './TaskListManagement.vue'
import { conditionInfoRender } from './triggers/condition-text'

const GET = '/api/robot/triggerTask/get'
const UPDATE = '/api/robot/triggerTask/update'
const INSERT = '/api/robot/triggerTask/insert'
const FUTURE = '/trigger/task/future_with_no_create'

const robot = { robotId: '1', robotName: 'Clerk' }
const cron = { frequency_flag: 'advance', cron_expression: '0 9 * * *' }
const task: StoredTask = {
  taskId: '7',
  name: 'Orders',
  robotInfoVoList: [robot],
  taskType: 'schedule',
  taskJson: JSON.stringify(cron),
  exceptional: 'retry_jump',
  retryNum: 4,
  enable: 0,
  queueEnable: 0,
}

/** Responses to the requests that are sent when the user configures the parameters of a robot. */
const parameters = {
  '/api/robot/param/all': [{ id: '1', varName: 'city', varDirection: 0, varType: 'Str', varValue: 'Wuhan' }],
  '/api/robot/atom-new/tree': '{}',
}

const button = (name: string) => page.getByRole('button', { name, exact: true })
const shows = (text: string) => expect.element(page.getByText(text).first()).toBeVisible()

/**
 * Waits until the task editor has closed. Its buttons can't be used for this, because their names change
 * while the task is being saved.
 */
const waitUntilClosed = () => expect.element(page.getByRole('dialog')).not.toBeInTheDocument()

async function choose(current: string, option: string): Promise<void> {
  await page.getByRole('dialog').getByTitle(current).click()
  await page.getByTitle(option).click()
}

async function editTask(answers: Record<string, unknown>) {
  const sentTo = await showTestPage(answers)
  void taskEditorModal.open({ taskId: '7' })
  return sentTo
}

test("if a scheduled task can't be loaded, the Confirm button of the task editor is disabled", async () => {
  const answers: Record<string, unknown> = { [GET]: new Refusal('Busy') }
  const sentTo = await editTask(answers)
  await expect.element(button('Try again')).toBeVisible()
  await expect.element(button('Confirm')).toBeDisabled()
  answers[GET] = task
  await button('Try again').click()
  await choose('Scheduled Trigger', 'Manual Trigger')
  await button('Confirm').click()
  await expect
    .poll(() => sentTo(UPDATE))
    .toMatchObject([{ taskId: '7', enable: 1, taskJson: '{}', retryNum: 4 }])
})

test.each([
  ['unknown trigger type', 'webhook', '{"path": "/orders"}', '{"path": "/orders"}'],
  ['unknown setting', 'schedule', { ...cron, zone: 'UTC' }, { ...cron, zone: 'UTC' }],
  ['manual trigger', 'manual', 'none', 'none'],
  [
    'single values instead of lists',
    'schedule',
    { frequency_flag: 'months', minutes: 5, hours: 9, weeks: 4, months: 7 },
    { frequency_flag: 'months', minutes: 5, hours: 9, weeks: [4], months: [7] },
  ],
  [
    'missing minutes',
    'schedule',
    { frequency_flag: 'days', hours: 9 },
    { frequency_flag: 'days', minutes: 0, hours: 9 },
  ],
  [
    'text instead of a list of file types',
    'file',
    { directory: '/in', relative_sub_path: true, events: ['create'], files_or_type: '.txt,.csv' },
    { directory: '/in', relative_sub_path: true, events: ['create'], files_or_type: ['.txt', '.csv'] },
  ],
])(
  'saving a scheduled task without changes keeps the meaning of its trigger settings: %s',
  async (_, taskType, storedSettings, savedSettings) => {
    const text = (settings: string | object) =>
      typeof settings === 'string' ? settings : JSON.stringify(settings)
    const sentTo = await editTask({ [GET]: { ...task, taskType, taskJson: text(storedSettings) } })
    await button('Confirm').click()
    await expect.poll(() => sentTo(UPDATE)).toMatchObject([{ taskType, taskJson: text(savedSettings) }])
  },
)

test("if the stored time of a scheduled task is unreadable, the task can't be saved without a new time", async () => {
  const sentTo = await editTask({ [GET]: { ...task, taskJson: '{"minutes":' } })
  await expect.element(page.getByLabelText('Task Name')).toHaveValue('Orders')
  await button('Confirm').click()
  await shows('Please select a time')
  expect(sentTo(UPDATE)).toEqual([])
})

test('if the user quickly clicks Edit for two scheduled tasks, only one task editor opens', async () => {
  const other = { ...task, taskId: '8', name: 'Bills' }
  const list = { records: [task, other], total: 2 }
  await showTestPage({ '/api/robot/triggerTask/page/list': list, [GET]: task }, () => h(TaskListManagement))
  await expect.element(button('Edit').first()).toBeVisible()
  for (const edit of button('Edit').elements()) edit.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  await expect.element(page.getByLabelText('Task Name')).toHaveValue('Orders')
  expect(page.getByRole('dialog').elements()).toHaveLength(1)
})

test('if a list or popover is open in the task editor, the Escape key closes only this list or popover', async () => {
  const sentTo = await editTask({ [GET]: { ...task, enable: 1 } })
  await page.getByRole('dialog').getByTitle('Scheduled Trigger').click()
  await expect.element(page.getByTitle('Manual Trigger')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  for (const name of ['Delete', 'Details']) {
    await button(name).click()
    await expect.element(page.getByRole('tooltip')).toBeVisible()
    await userEvent.keyboard('{Escape}')
    await expect.element(page.getByRole('tooltip')).not.toBeInTheDocument()
  }
  await button('Confirm').click()
  await expect.poll(() => sentTo(UPDATE)).toHaveLength(1)
  await waitUntilClosed()

  const closed = taskEditorModal.open({ taskId: '7' })
  await page.getByLabelText('Task Name').click()
  await userEvent.keyboard('{Escape}')
  expect(await closed).toBeUndefined()
})

test('if the session expires, input for a mail trigger is stored without the authorization code', async () => {
  const mail = { user_mail: 'old@163.com', user_authorization: 'opensesame', condition: 'and' }
  const accounts = [
    { emailAccount: 'new@163.com', authorizationCode: 'openbarley', emailService: '163Email' },
  ]
  const sentTo = await editTask({
    [GET]: { ...task, taskType: 'mail', taskJson: JSON.stringify(mail) },
    '/api/robot/taskMail/page/list': { records: accounts, total: 1 },
  })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  async function signInAgainAndReopen(): Promise<void> {
    expect(storeAndReportPageWork()).toContain('are kept')
    expect(JSON.stringify(sessionStorage)).not.toMatch(/opensesame|openbarley/)
    for (const modal of [...getOpenModals()]) modal.remove()
    await waitUntilClosed()
    void taskEditorModal.open({ taskId: '7' })
    await shows('are back')
  }
  const subject = page.getByPlaceholder('Please enter the email subject')
  await subject.fill('Order')
  await signInAgainAndReopen()
  await expect.element(subject).toHaveValue('Order')
  await button('Confirm').click()
  await expect.poll(() => sentTo(UPDATE)).toHaveLength(1)
  expect(JSON.parse(String(Object(sentTo(UPDATE)[0]).taskJson))).toMatchObject({
    ...mail,
    theme_text: 'Order',
  })
  await waitUntilClosed()

  void taskEditorModal.open({ taskId: '7' })
  await choose('old@163.com', 'new@163.com')
  await signInAgainAndReopen()
  await button('Confirm').click()
  await shows('Please select an email')
})

test('if the session expires, the authorization code typed for a new mail account is not stored', async () => {
  await showTestPage({})
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  void mailAccountModal.open({})
  await page.getByLabelText('Email Account').fill('ann@163.com')
  await page.getByLabelText('Authorization Code').fill('opensesame')
  expect(storeAndReportPageWork()).toContain('may be missing')
  expect(JSON.stringify(sessionStorage)).not.toContain('opensesame')
})

test.each([
  ['unchanged after switching the schedule and back', undefined, 0],
  ['typed as a full-width digit', '９', 9],
  ['typed together with minutes', '9:30', 9],
])('the hour of a daily scheduled task is saved as a number: %s', async (_, typed, hours) => {
  const taskJson = JSON.stringify({ frequency_flag: 'days', minutes: 0, hours: 0 })
  const sentTo = await editTask({ [GET]: { ...task, taskJson } })
  const hour = page.getByRole('spinbutton', { name: 'Hours' })
  await page.getByText('Every hour', { exact: true }).click()
  await expect.element(hour).toHaveValue('1')
  await page.getByText('Every day', { exact: true }).click()
  if (typed) await hour.fill(typed)
  await button('Confirm').click()
  await expect
    .poll(() => sentTo(UPDATE))
    .toMatchObject([{ taskJson: JSON.stringify({ frequency_flag: 'days', minutes: 0, hours }) }])
})

test.each(['null', '{}', '[{'])(
  'if the stored parameters of a robot are %s, the user can still configure this robot',
  async (paramJson) => {
    const robotInfoVoList = [{ ...robot, haveParam: true, paramJson }]
    await editTask({ [GET]: { ...task, robotInfoVoList }, ...parameters })
    await button('Configuration Parameters').click()
    await shows('Wuhan')
  },
)

test('if the session expires, typed robot parameters are restored only for the same scheduled task', async () => {
  const robots = [{ ...robot, haveParam: true }]
  await showTestPage({ '/api/robot/triggerTask/robotExe/list': robots, ...parameters })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  const city = page.getByRole('textbox', { name: 'city' })
  void taskEditorModal.open({ taskId: '' })
  await page.getByLabelText('Task Name').fill('First')
  await button('Add Application').click()
  await page.getByLabelText('Clerk').click()
  await button('OK').click()
  await button('Configuration Parameters').click()
  await city.fill('Hefei')
  async function reopenEditorForTask(name: string): Promise<void> {
    storeAndReportPageWork()
    for (const modal of [...getOpenModals()]) modal.remove()
    await waitUntilClosed()
    void taskEditorModal.open({ taskId: '' })
    await page.getByLabelText('Task Name').fill(name)
    await button('Configuration Parameters').click()
  }
  await reopenEditorForTask('Second')
  await expect.element(city).toHaveTextContent('Wuhan')
  await reopenEditorForTask('First')
  await expect.element(city).toHaveTextContent('Hefei')
})

test('if the cron expression is invalid or empty, the scheduled task is not saved', async () => {
  const sentTo = await editTask({ [GET]: task })
  for (const [text, errorText] of [
    ['61 9 * * *', '"61" is out of range'],
    ['', 'Please enter a cron expression'],
  ] as const) {
    await page.getByLabelText('Expression', { exact: true }).fill(text)
    await button('Confirm').click()
    await shows(errorText)
  }
  await page.getByLabelText('Minute', { exact: true }).fill('8')
  await button('Confirm').click()
  await expect
    .poll(() => sentTo(UPDATE))
    .toMatchObject([{ taskJson: expect.stringContaining('"8 9 * * *"') }])
})

test.each([
  [
    'is before the first run',
    { next_exec_times: ['2099-01-01 09:00:01'] },
    'The end time is before the first run',
  ],
  ["can't be checked by the engine", new Error('Dead'), 'could not be fetched'],
])(
  'if the end time of a scheduled task %s, the editor shows an error and saves nothing',
  async (_, answer, errorText) => {
    const taskJson = JSON.stringify({ ...cron, end_time: '2099-01-01 09:00:00' })
    const answers: Record<string, unknown> = { [GET]: { ...task, taskJson }, [FUTURE]: answer }
    const sentTo = await editTask(answers)
    await button('Confirm').click()
    await shows(errorText)
    expect(sentTo(UPDATE)).toEqual([])
    answers[FUTURE] = { next_exec_times: ['2099-01-01 09:00:00'] }
    await button('Confirm').click()
    await expect.poll(() => sentTo(UPDATE)).toMatchObject([{ taskJson }])
  },
)

test("if the user switches a task's trigger to Manual and back, the typed end time is kept", async () => {
  const next_exec_times = ['2020-01-01 09:00:00']
  const sentTo = await editTask({ [GET]: { ...task, enable: 1 }, [FUTURE]: { next_exec_times } })
  await page.getByRole('checkbox', { name: 'Scheduled Task Closure' }).click()
  await shows('2020-01-01 09:00:00')
  const endTime = page.getByRole('dialog').getByRole('textbox').last()
  await endTime.click()
  await endTime.fill('2098-01-01')
  await page.getByLabelText('Task Name').click()
  await shows('2020-01-01 09:00:00')
  await choose('Scheduled Trigger', 'Manual Trigger')
  await choose('Manual Trigger', 'Scheduled Trigger')
  await button('Confirm').click()
  await expect
    .poll(() => sentTo(UPDATE))
    .toMatchObject([{ taskJson: JSON.stringify({ ...cron, end_time: '2098-01-01 00:00:00' }) }])
})

test("if a page of the list of mail accounts can't be loaded, the previous page stays visible", async () => {
  const LIST = '/api/robot/taskMail/page/list'
  const records = [{ resourceId: '1', emailAccount: 'ann@163.com' }]
  let isBusy = false
  const sentTo = await showTestPage({
    [LIST]: () => (isBusy ? new Refusal('Busy') : { records, total: 12 }),
  })
  void mailListModal.open()
  await shows('ann@163.com')
  isBusy = true
  await page.getByTitle('3', { exact: true }).click()
  await shows('Busy')
  await shows('ann@163.com')
  isBusy = false
  await page.getByTitle('2', { exact: true }).click()
  await expect.poll(() => sentTo(LIST)).toMatchObject([{ pageNo: 1 }, { pageNo: 3 }, { pageNo: 2 }])
  await expect.element(page.getByTitle('2', { exact: true })).toHaveClass('ant-pagination-item-active')
})

test('if the user double-clicks Confirm, only one scheduled task is created', async () => {
  const isTaken = createDeferred<boolean>()
  const sentTo = await showTestPage({
    '/api/robot/triggerTask/robotExe/list': [robot],
    '/api/robot/triggerTask/isNameCopy': ({ name }: { name: string }) => name === 'Taken' || isTaken.promise,
  })
  const saved = taskEditorModal.open({ taskId: '' })
  await page.getByLabelText('Task Name').fill('Taken')
  await shows('Task name is duplicated')
  await button('Add Application').click()
  await page.getByLabelText('Clerk').click()
  await button('OK').click()
  // Wait until the dialog has closed, because it then returns the focus to the button that opened it.
  await expect.element(page.getByLabelText('Clerk')).not.toBeInTheDocument()
  await page.getByLabelText('Task Name').fill('New')
  await button('Confirm').dblClick()
  isTaken.resolve(false)
  await saved
  expect(sentTo(INSERT)).toMatchObject([
    { taskId: '', name: 'New', robotInfoList: [{ ...robot, checked: true }], enable: 1, queueEnable: 0 },
  ])
})

test('if the user changes the task name during the name check, the form shows the result for the new name', async () => {
  const answers = { Free: createDeferred<boolean>(), Taken: createDeferred<boolean>() }
  await showTestPage({
    '/api/robot/triggerTask/isNameCopy': ({ name }: { name: keyof typeof answers }) => answers[name].promise,
  })
  void taskEditorModal.open({ taskId: '' })
  await page.getByLabelText('Task Name').fill('Free')
  await page.getByLabelText('Task Name').fill('Taken')
  await button('Confirm').click()
  answers.Free.resolve(false)
  await shows('Please select a application!')
  answers.Taken.resolve(true)
  await shows('Task name is duplicated')
})

test("if a scheduled task can't be enabled, its switch stays off", async () => {
  const list = { records: [task], total: 1 }
  await showTestPage(
    { '/api/robot/triggerTask/page/list': list, '/api/robot/triggerTask/enable': new Refusal('Not now') },
    () => h(TaskListManagement),
  )
  await page.getByRole('switch').click()
  await shows('Not now')
  await expect.element(page.getByRole('switch')).not.toBeChecked()
})

test('if the user changes a custom mail server to QQ Email, the custom server settings are not sent', async () => {
  const CONNECT = '/api/robot/taskMail/connect'
  const sentTo = await showTestPage({ [CONNECT]: '1' })
  const server = {
    emailServiceAddress: 'mail.example.com',
    port: '110',
    enableSSL: false,
    emailProtocol: 'POP3',
  } as const
  const login = { emailAccount: 'a@example.com', authorizationCode: 'code' }
  void mailAccountModal.open({ data: { resourceId: '1', emailService: 'customEmail', ...server, ...login } })
  await choose('Custom Email', 'QQ Email')
  const testIt = page.getByRole('button', { name: 'Click to test' })
  await testIt.click()
  await shows('Invalid email format')
  await page.getByLabelText('Email Account').fill('a@qq.com')
  await testIt.click()
  await shows('Connection successful')
  expect(sentTo(CONNECT)).toEqual([
    { ...login, emailAccount: 'a@qq.com', emailService: 'qqEmail', emailProtocol: 'IMAP', enableSSL: true },
  ])
})

test('if the user confirms the deletion, the selected waiting runs are removed from the queue', async () => {
  const REMOVE = '/trigger/task/queue/remove'
  const waiting = (unique_id: string) => ({
    unique_id,
    callback_project_ids: [robot],
    task_type: 'schedule',
    trigger_json: '{"frequency_flag":"weeks","minutes":5,"hours":9,"weeks":[4,0]}',
  })
  const queue = { current_tasks: [waiting('a'), waiting('b')], pagination: { total: 2 } }
  const sentTo = await showTestPage({ '/trigger/task/queue/status': queue })
  void queueModal.open()
  await shows('Execute weekly on Monday, Friday at 9:05')
  await button('Batch Delete').click()
  await shows('Please select at least one record')
  await page.getByRole('checkbox').first().click()
  await button('Batch Delete').click()
  await button('OK').click()
  await shows('Batch deletion successful')
  expect(sentTo(REMOVE)).toEqual([{ unique_id: ['a', 'b'] }])
})

test.each([
  [{ frequency_flag: 'hours', hours: 2 }, 'Execute every 2 hours and 0 minutes'],
  [{ frequency_flag: 'days', hours: 9 }, 'Execute daily at 9:00'],
  [{ frequency_flag: 'weeks', hours: 9, weeks: [0] }, 'Execute weekly on Monday at 9:00'],
  [
    { frequency_flag: 'months', hours: 9, weeks: [0], months: [5] },
    'Execute in month 5, every Monday at 9:00',
  ],
])('if a schedule contains no minutes, its description shows 0 minutes: %j', (settings, text) => {
  expect(conditionInfoRender('schedule', JSON.stringify(settings))).toBe(text)
})

test('if the settings of a trigger are invalid, conditionInfoRender returns an empty string', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  expect(conditionInfoRender('schedule', '{"frequency_flag":"months","weeks":[0]}')).toBe('')
  expect(warn).toHaveBeenCalledOnce()
  expect(conditionInfoRender('mail', '{"code":sesame}')).toBe('')
  expect(String(warn.mock.calls)).not.toContain('sesame')
  warn.mockRestore()
})
