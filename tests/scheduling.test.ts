import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { node } from '../sandbox/engine/samples/flow-builder.ts'
import { colleagueAccount } from '../sandbox/engine/samples/demo-account.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'
import { trayOf } from './tray-menu.ts'

const workspace = '东方贸易'
const folder = mkdtempSync(join(tmpdir(), 'quorvix-watched-'))

let client: SignedInClient
let tray: Awaited<ReturnType<typeof trayOf>>

beforeAll(async () => {
  client = await startSignedInClient({ workspace })
  tray = await trayOf(client.pages)
  const { service } = client
  const { robotId } = await storeRobot(service, 'Waiter', [node('Common.wait', { seconds: 600 })])
  await service.post('/api/robot/robot-version/publish', {
    robotId,
    name: 'Waiter',
    version: 1,
    enableLastVersion: true,
  })
  await service.post('/api/robot/triggerTask/insert', {
    name: 'Wait',
    taskType: 'file',
    taskJson: JSON.stringify({ directory: folder, events: ['create'], files_or_type: ['.csv'] }),
    exceptional: 'stop',
    enable: 1,
    robotInfoList: [{ robotId, robotName: 'Waiter', checked: true }],
  })
})
afterAll(async () => {
  await client.remove()
  rmSync(folder, { recursive: true })
})

async function chooseInUserMenu(entry: string): Promise<void> {
  const { page } = client
  await page.locator('header').getByRole('button').last().waitFor()
  await page.getByRole('button', { name: /demo|演示|李明|User Name/ }).click()
  await page.getByRole('menuitem', { name: entry }).click()
}

async function enterSchedulingMode(): Promise<void> {
  await chooseInUserMenu('Switch to Scheduling Mode')
  await client.page.getByRole('button', { name: 'Confirm' }).click()
  await expect.poll(tray.entries).toContain('Scheduling mode (idle)')
}

let files = 0
/**
 * Creates files in the watched folder until the task runs. One file isn't enough, because the first file may
 * already exist when the engine begins to watch the folder.
 */
async function untilTaskRuns(): Promise<void> {
  await expect
    .poll(() => {
      writeFileSync(join(folder, `${files++}.csv`), '')
      return tray.entries()
    })
    .toContain('Scheduling mode (running)')
}

const enginePid = () => Number(readFileSync(join(client.installed.work, 'sandbox-engine/engine.pid'), 'utf8'))

test('if the engine is killed in scheduling mode, a new engine continues to run the scheduled tasks', async () => {
  await enterSchedulingMode()
  await untilTaskRuns()
  process.kill(enginePid(), 'SIGKILL')
  await expect.poll(tray.entries).toContain('Scheduling mode (idle)')
  await untilTaskRuns()
})

async function endSession(): Promise<void> {
  await client.endSession()
  await client.page.waitForURL(/boot\.html\?code=/)
  await expect.poll(tray.entries).toContain('Signed out: sign in again')
}

const isRunning = async () =>
  (await client.service.post<{ running: boolean }>('/scheduler/executor/status', {})).running

test('if the session has expired, the tray menu can still stop the running task and end scheduling mode', async () => {
  await endSession()
  await tray.choose('Stop the running task')
  await tray.answerBox('Stop task', 'OK')
  await expect.poll(tray.entries).toContain('Scheduling mode (idle)')
  await expect.poll(isRunning).toBe(false)

  // After the same user has signed in again, scheduling mode continues by itself.
  await client.signIn({ workspace })
  await untilTaskRuns()
  expect(await tray.entries()).not.toContain('Signed out: sign in again')
  await endSession()
  await tray.choose('Leave scheduling mode')
  await tray.answerBox('Leave scheduling mode', 'OK')
  await expect.poll(tray.entries).toContain('Show')
  await expect.poll(isRunning).toBe(false)
})

test('if the user logs out or another user signs in, scheduling mode ends', async () => {
  const terminalRequests = async () => {
    const seen: { url: string }[] = await (await fetch(client.service.url('/test/requests'))).json()
    return seen.filter(({ url }) => url.startsWith('/scheduler/terminal/')).map(({ url }) => url)
  }
  const isTerminalEnded = async () => (await terminalRequests()).at(-1)?.endsWith('/end')
  await client.signIn({ workspace })
  await enterSchedulingMode()
  await endSession()
  await client.signIn({ account: colleagueAccount, workspace })
  await expect.poll(tray.entries).toContain('Show')
  expect(await isTerminalEnded()).toBe(true)

  await enterSchedulingMode()
  await endSession()
  const { length } = await terminalRequests()
  await client.signIn({ account: colleagueAccount, workspace })
  await expect.poll(async () => (await terminalRequests())[length]).toBe('/scheduler/terminal/start')
  await chooseInUserMenu('Logout')
  await expect.poll(tray.entries).toContain('Show')
  expect(await isTerminalEnded()).toBe(true)
})
