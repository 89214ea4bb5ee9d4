import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Locator } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { node, parameter, print } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

const folder = mkdtempSync(join(tmpdir(), 'quorvix-watched-'))
const outputFile = join(folder, 'receipt.txt')
const mailbox = 'first.last@mail.example.com'

let client: SignedInClient
beforeAll(async () => {
  client = await startSignedInClient()
  // Allow the browser to cache the engine's responses, because the real engine may allow this too. The last
  // test checks that the cache contains no secret.
  await client.service.steer('/test/unguarded', {})
  const robot = await storeRobot(client.service, 'Clerk', [
    print('Booked by ', parameter('clerk')),
    node('File.write_text', { file_path: outputFile, content: parameter('clerk') }),
  ])
  await robot.addParameter('clerk', { varValue: 'nobody' })
  await client.service.post('/api/robot/robot-version/publish', {
    robotId: robot.robotId,
    name: 'Clerk',
    version: 1,
    enableLastVersion: true,
  })
  await client.page.getByText('Actuator', { exact: true }).click()
  await client.page.getByText('Schedule Tasks', { exact: true }).click()
})
afterAll(async () => {
  await client.remove()
  rmSync(folder, { recursive: true })
})

const dialog = (name: string | RegExp) => client.page.getByRole('dialog', { name })
const taskDialog = () => dialog(/^(Add|Edit) Task$/)
const button = (within: Locator, name: string) => within.getByRole('button', { name, exact: true })
const row = (text: string) =>
  client.page.getByRole('row').filter({ has: client.page.getByRole('cell', { name: text, exact: true }) })
const checkBox = (label: string) => taskDialog().getByRole('checkbox', { name: label }).check()
const selectFrequency = (label: string) => taskDialog().getByText(label, { exact: true }).first().click()
const enterNumber = (label: string, value: number) =>
  taskDialog().getByRole('spinbutton', { name: label, exact: true }).fill(String(value))

async function choose(label: string, option: string, within = taskDialog()): Promise<void> {
  const select = within.getByRole('combobox', { name: label })
  // Wait until the opening animation of the dialog has ended. If the list of options were opened earlier, it
  // would close again.
  await within.evaluate((dialog) => {
    const moves = dialog.getAnimations({ subtree: true })
    const ending = moves.filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity)
    return Promise.allSettled(ending.map(({ finished }) => finished)).then(() => {})
  })
  await select.press('ArrowDown')
  await client.page.locator('.ant-select-dropdown:visible').getByTitle(option, { exact: true }).click()
  await select.blur()
}

async function confirm(shown: Locator, name: string): Promise<void> {
  await button(shown, name).click()
  await shown.waitFor({ state: 'detached' })
}

async function beginTask(name: string, type: string): Promise<void> {
  await button(client.page.locator('main'), 'Add Task').click()
  await taskDialog().getByLabel('Task Name').fill(name)
  await button(taskDialog(), 'Add Application').click()
  await dialog('Select Application').getByLabel('Clerk').check()
  await confirm(dialog('Select Application'), 'OK')
  await choose('Trigger Method', `${type} Trigger`)
}

async function watchFolder(): Promise<void> {
  await taskDialog().getByLabel('Watch Folder').fill(folder)
  await taskDialog().getByLabel('File Type').fill('.csv，.xlsx')
  await checkBox('Create')
}

async function addMailbox(): Promise<void> {
  await button(taskDialog(), 'Email Management').click()
  await button(dialog('Email Management'), 'Add Email').click()
  const account = dialog('Add Email')
  await choose('Email Server', 'Custom Email', account)
  await account.getByLabel('Server Address').fill('imap.example.com')
  await account.getByLabel('Port', { exact: true }).fill('993')
  await account.getByLabel('Email Account').fill(mailbox)
  await account.getByLabel('Authorization Code').fill('opensesame')
  await account.getByRole('button', { name: 'Click to test' }).click()
  await account.getByText('takes the real engine').waitFor()
  await confirm(account, 'OK')
  await confirm(dialog('Email Management'), 'Close')
}

/** Returns the values that the fields of the task dialog display. */
const shownValues = () =>
  taskDialog()
    .locator('input:not([role=combobox]), .ant-select-selection-item')
    .evaluateAll((fields) =>
      fields.map((field) =>
        field instanceof HTMLInputElement ? `${field.value} ${field.checked}` : field.textContent,
      ),
    )

async function storedTasks(name: string) {
  const list = await client.service.post<{ records: object[] }>('/api/robot/triggerTask/page/list', { name })
  return list.records
}

const atHalfPastNine = async () => {
  await enterNumber('Hours', 9)
  await enterNumber('Minutes', 30)
}
const weekday = (name: string) => choose('day of the week', name)

test.each<[name: string, type: string, taskJson: object, fill: () => Promise<void>]>([
  [
    'by hand',
    'Manual',
    {},
    async () => {
      await checkBox('Task Timeout')
      await enterNumber('Minutes', 20)
      await taskDialog().getByRole('combobox', { name: 'Exception' }).press('ArrowDown')
      await client.page.getByPlaceholder('0 (no retry)').first().click()
      await client.page.keyboard.type('3')
      await taskDialog().getByText('Retry 3 time(s), then abort the task').waitFor()
      await taskDialog().getByLabel('Task Name').click()
    },
  ],
  [
    'once',
    'Scheduled',
    { frequency_flag: 'regular', time_expression: '2099-01-02 03:04:05' },
    async () => {
      const moment = taskDialog().getByPlaceholder('Select date').first()
      await moment.click()
      // Type the date without clicking OK in the calendar.
      await moment.fill('2099-01-02 03:04:05')
    },
  ],
  [
    'minutely',
    'Scheduled',
    { frequency_flag: 'minutes', minutes: 45 },
    async () => {
      await selectFrequency('Every minute')
      await enterNumber('Minutes', 45)
    },
  ],
  [
    'hourly',
    'Scheduled',
    { frequency_flag: 'hours', minutes: 30, hours: 9 },
    async () => {
      await selectFrequency('Every hour')
      await atHalfPastNine()
    },
  ],
  [
    'daily',
    'Scheduled',
    { frequency_flag: 'days', minutes: 1, hours: 23 },
    async () => {
      await selectFrequency('Every hour')
      await enterNumber('Hours', 24)
      await selectFrequency('Every day')
    },
  ],
  [
    'weekly',
    'Scheduled',
    { frequency_flag: 'weeks', minutes: 30, hours: 9, weeks: [4] },
    async () => {
      await selectFrequency('Every week')
      await weekday('Friday')
      await atHalfPastNine()
    },
  ],
  [
    'monthly',
    'Scheduled',
    { frequency_flag: 'months', minutes: 1, hours: 1, weeks: [0], months: [5] },
    async () => {
      await selectFrequency('Every month')
      await enterNumber('Month', 5)
      await weekday('Monday')
    },
  ],
  [
    'by cron',
    'Scheduled',
    { frequency_flag: 'advance', cron_expression: '0 9 * * */7' },
    async () => {
      await selectFrequency('Advanced')
      await taskDialog().getByLabel('Weekday', { exact: true }).fill('*/7')
    },
  ],
  [
    'on a file',
    'File',
    { directory: folder, relative_sub_path: false, events: ['create'], files_or_type: ['.csv', '.xlsx'] },
    async () => {
      await watchFolder()
      await taskDialog().getByLabel('File Type').fill('.csv,.xlsx')
    },
  ],
  [
    'on a mail',
    'Email',
    {
      mail_flag: 'advance',
      interval_time: 1,
      attachment: false,
      sender_text: '',
      receiver_text: '',
      theme_text: 'Invoice',
      content_text: '',
      condition: '',
      user_mail: mailbox,
      user_authorization: 'opensesame',
      custom_mail_server: 'imap.example.com',
      custom_mail_port: '993',
    },
    async () => {
      await addMailbox()
      await choose('Email Account', mailbox)
      await taskDialog().getByLabel('Email subject contains').fill('Invoice')
    },
  ],
  [
    'on a hotkey',
    'Hotkey',
    { shortcuts: ['ctrl', 'alt', 'F5'] },
    async () => {
      await checkBox('Ctrl')
      await checkBox('Alt')
      await choose('Key Value', 'F5')
    },
  ],
])(
  'if a scheduled task with the trigger "%s" is saved and reopened, its form shows the same settings',
  async (name, type, settings, fill) => {
    await beginTask(name, type)
    await fill()
    const entered = await shownValues()
    await confirm(taskDialog(), 'Confirm')
    const taskJson = JSON.stringify(settings)
    expect(await storedTasks(name)).toMatchObject([{ taskJson }])

    await button(row(name), 'Edit').click()
    await expect.poll(shownValues).toEqual(entered)
    await taskDialog().getByLabel('Task Name').fill(`${name} 2`)
    await confirm(taskDialog(), 'Confirm')
    expect(await storedTasks(name)).toMatchObject([{ name: `${name} 2`, taskJson }])

    await button(row(`${name} 2`), 'Delete').click()
    await confirm(client.page.getByRole('dialog'), 'OK')
    await row(`${name} 2`).waitFor({ state: 'detached' })
    expect(await storedTasks(name)).toEqual([])
  },
)

test('if the user types a date and then selects an hour in the calendar, the typed date is kept', async () => {
  const { page } = client
  const calendar = page.locator('.ant-picker-dropdown:visible')
  const day = (date: string) => calendar.getByTitle(date, { exact: true }).first()
  const hour = (name: string) =>
    calendar.locator('.ant-picker-time-panel-column').first().getByText(name, { exact: true })
  const ok = button(calendar, 'Ok')

  await beginTask('Dates', 'Scheduled')
  const moment = taskDialog().getByPlaceholder('Select date').first()
  async function enter(typed: string, ...clicked: Locator[]): Promise<string> {
    await moment.click()
    await moment.fill(typed)
    for (const target of clicked) {
      await target.hover()
      // The OK button is displayed as disabled until it's clicked. `force` skips Playwright's check for this.
      await target.click({ force: true })
    }
    await calendar.waitFor({ state: 'hidden' })
    return moment.inputValue()
  }
  await moment.click()
  const today = calendar.locator('.ant-picker-cell-today > div')
  expect(await today.evaluate((cell) => getComputedStyle(cell, '::before').borderWidth)).toBe('1px')
  expect(await enter('2099/3/7 8:30', ok)).toBe('2099-03-07 08:30:00')
  expect(await enter('2098/1/5 9:30', day('2099-03-12'), ok)).toBe('2099-03-12 09:30:00')
  expect(await enter('2098/1/5 9:30', hour('10'), ok)).toBe('2098-01-05 10:30:00')
  expect(await enter('2097/1/5 9', hour('10'), ok)).toBe('2097-01-05 10:00:00')
  expect(await enter('', ok)).toBe('')
  await confirm(taskDialog(), 'Cancel')

  await page.getByText('Execution Records').click()
  const [start, end] = [page.getByPlaceholder('Start date'), page.getByPlaceholder('End date')]
  const period = () => Promise.all([start.inputValue(), end.inputValue()])
  await start.click()
  await page.keyboard.type('2026/1/5')
  await end.click()
  await day('2026-01-20').click()
  await expect.poll(period).toEqual(['2026-01-05', '2026-01-20'])
  await start.click()
  await start.fill('2026/1/7')
  await end.click()
  await day('2026-01-22').click()
  await expect.poll(period).toEqual(['2026-01-07', '2026-01-22'])
  for (const typed of ['', '2026-01-1']) {
    await start.click()
    await start.fill(typed)
    await day('2026-01-07').click()
    await day('2026-01-22').click()
    await expect.poll(period).toEqual(['2026-01-07', '2026-01-22'])
  }
  await page.getByText('Schedule Tasks', { exact: true }).click()
})

test('if a new file appears in a watched folder, the scheduled task starts its robot', async () => {
  const { page } = client
  await beginTask('Bookings', 'File')
  await watchFolder()
  await button(taskDialog(), 'Configuration Parameters').click()
  await page.getByRole('textbox', { name: 'clerk' }).fill('Ada')
  await confirm(dialog('Parameter Configuration'), 'OK')
  const watched = page.waitForResponse(
    (answer) => answer.url().endsWith('/trigger/task/notify') && answer.status() === 200,
  )
  await confirm(taskDialog(), 'Confirm')
  await watched

  writeFileSync(join(folder, 'orders.csv'), '1,2')
  await page.getByRole('dialog').getByText('Bookings').waitFor()
  const log = page.getByRole('dialog').filter({ hasText: 'Booked by Ada' })
  await confirm(log, 'Close')
  expect(readFileSync(outputFile, 'utf8')).toBe('Ada')

  await page.getByText('Execution Records').click()
  await row('Bookings').getByText('Plan Completed').waitFor()
  await button(row('Bookings'), 'Expand').click()
  await button(row('Clerk').last(), 'Operate').click()
  await page.getByRole('menuitem', { name: 'Log Details' }).click()
  const record = page.locator('.ant-drawer').filter({ hasText: 'Booked by Ada' })
  await button(record, 'Close').click()
  await record.waitFor({ state: 'hidden' })
  expect(client.errors).toEqual([])
})

test("no file in the browser's profile contains the password of a mailbox that the user has added", async () => {
  // Stop the client first, because the browser writes some of its data only when it's closed.
  await client.installed.stop()
  const profile = join(client.installed.work, 'chromium')
  const files = readdirSync(profile, { recursive: true, withFileTypes: true }).filter((entry) =>
    entry.isFile(),
  )
  const filesWithPassword = files.filter((file) =>
    readFileSync(join(file.parentPath, file.name)).includes('opensesame'),
  )
  expect(filesWithPassword.map(({ name }) => name)).toEqual([])
  expect(files.length).toBeGreaterThan(10)
})
