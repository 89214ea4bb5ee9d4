import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { node } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { clickToClose } from './closing-click.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'
import { waitUntil } from './wait-until.ts'

const folder = mkdtempSync(join(tmpdir(), 'quorvix-watched-'))

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient()))
afterAll(async () => {
  await client.remove()
  rmSync(folder, { recursive: true })
})

const hasKeyboard = (page: Page) =>
  page.evaluate(() => window.desktopBridge?.ipc.invoke('window-is-focused') ?? false)

test('if a scheduled robot asks a question, its dialog does not take the focus from the main window', async () => {
  const { page, service } = client
  const { robotId } = await storeRobot(service, 'Asking', [node('Dialog.input_box', { answer: 'reply' })])
  const version = { robotId, name: 'Asking', version: 1, enableLastVersion: true }
  await service.post('/api/robot/robot-version/publish', version)
  await service.post('/api/robot/triggerTask/insert', {
    name: 'Ask',
    taskType: 'file',
    taskJson: JSON.stringify({ directory: folder, events: ['create'], files_or_type: ['.csv'] }),
    exceptional: 'stop',
    enable: 1,
    robotInfoList: [{ robotId, robotName: 'Asking', checked: true }],
  })
  let files = 0
  // Create another file in each attempt, because the first file may already exist when the engine begins to
  // watch the folder. The task only starts when a new file appears.
  const form = await waitUntil('the question', () => {
    writeFileSync(join(folder, `${files++}.csv`), '')
    return client.pages().find((one) => one.url().includes('/userform.html'))
  })
  const field = form.getByRole('textbox')
  await field.waitFor()
  expect([await hasKeyboard(page), await hasKeyboard(form)]).toEqual([true, false])
  // In Chromium, a new window receives the typed keys even if it has no focus. The form must ignore them.
  await form.keyboard.type('a line')
  await form.keyboard.press('Enter')
  expect(await field.inputValue()).toBe('')
  await field.fill('the answer')
  await clickToClose(form.getByRole('button', { name: 'Confirm' }))
})
