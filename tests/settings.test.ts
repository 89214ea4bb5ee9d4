import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import type { ServerResponse } from 'node:http'
import { dirname, join, relative } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { print } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { root } from '../scripts/paths.ts'
import { editorOf } from './editor-page.ts'
import { serveLocally } from './local-server.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'
import { waitUntil } from './wait-until.ts'

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient()))
afterAll(() => client.remove())

const button = (name: string) => client.page.getByRole('button', { name, exact: true })
const waitForText = (text: string | RegExp) => client.page.getByText(text).first().waitFor()
const settingFile = () => join(client.installed.work, '.setting.json')

const filesIn = (folder: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))

async function openTab(name: string): Promise<void> {
  await button('Setting').click()
  await button(name).click()
}

async function closeSettings(): Promise<void> {
  await client.page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  await client.page.getByRole('dialog').waitFor({ state: 'detached' })
}

test('if the user changes the shortcut for Run, the new shortcut starts the robot, even after a restart', async () => {
  const { robotId } = await storeRobot(client.service, 'Keys', [print('Pressed')])
  await editorOf(client.page).open(robotId)
  await openTab('Shortcut key')
  const field = client.page.getByRole('group', { name: 'Run', exact: true })
  await field.click()
  await client.page.keyboard.press('Shift+Escape')
  await waitForText('built-in shortcut shift+esc')
  await client.page.keyboard.press('Control+Shift+Digit1')
  expect(await field.innerText()).toBe('Shift + Ctrl + !')
  await closeSettings()

  async function runByKeys(): Promise<void> {
    await client.page.keyboard.press('Control+Shift+Digit1')
    await client.page.locator('.bottom-panel').getByText('Pressed').waitFor()
  }
  await runByKeys()
  await client.restart()
  await editorOf(client.page).open(robotId)
  await editorOf(client.page).rows.first().waitFor()
  await runByKeys()
})

test('if the ids of API keys have 19 digits, only the API key that the user has selected is deleted', async () => {
  const { page, service } = client
  for (const name of ['Office', 'Home']) await service.post('/api/rpa-openapi/api-keys/create', { name })
  await service.steer('/test/variants', { names: 'long-ids' })
  await openTab('API keys')
  await page.getByRole('row', { name: 'Office' }).getByRole('button', { name: 'Delete' }).click()
  await button('OK').click()
  await page.getByRole('row', { name: 'Office' }).waitFor({ state: 'detached' })
  const { records } = await service.get<{ records: { name: string }[] }>('/api/rpa-openapi/api-keys/get', {})
  expect(records.map(({ name }) => name)).toEqual(['Home'])
  await service.steer('/test/variants', { names: '' })
  await closeSettings()
})

test("if the settings file doesn't exist yet, the first changed setting creates the file", async () => {
  rmSync(settingFile(), { force: true })
  await client.service.steer('/test/variants', { names: 'no-file' })
  await client.signIn()
  await openTab('General settings')
  await client.page.getByRole('switch').last().click()
  await waitUntil('the settings file', () => existsSync(settingFile()))
  expect(JSON.parse(readFileSync(settingFile(), 'utf8')).commonSetting.autoSave).toBe(false)
})

test("if the computer can't encrypt the API key of a language model, no file contains the API key", async () => {
  const key = 'sk-the-only-right-key'
  let allowsPages = false
  const address = await serveLocally(({ method, headers }, response) => {
    if (allowsPages) {
      response.setHeader('Access-Control-Allow-Origin', '*')
      response.setHeader('Access-Control-Allow-Headers', 'authorization, content-type')
    }
    if (method === 'OPTIONS') response.end()
    else if (headers.authorization !== `Bearer ${key}`) response.writeHead(401).end('Who are you?')
    else response.end(JSON.stringify({ choices: [{ message: { content: 'pong' } }] }))
  })
  await client.restart()
  await openTab('AI model endpoint')
  await client.page.getByLabel('Base URL').fill(address)
  await client.page.getByLabel('Model name').fill('small')
  await button('Test connection').click()
  await waitForText('Cannot reach the endpoint')
  allowsPages = true
  await button('Test connection').click()
  await waitForText(/rejected the key.*Who are you/)
  await client.page.getByLabel('API key (optional)').fill(key)
  await button('Test connection').click()
  await waitForText('Model reply: pong')

  await client.page.getByLabel('Save the API key').check()
  await button('Save configuration').click()
  await waitForText('this computer cannot protect it')
  expect(JSON.parse(readFileSync(settingFile(), 'utf8')).aiModelConfig).toMatchObject({
    normalizedBaseUrl: `${address}/v1`,
    persistApiKey: false,
  })
  expect(client.installed.log()).not.toContain(key)
  // Stop the client, so that its files no longer change while they are searched.
  await client.installed.stop()
  expect(filesIn(client.installed.work).filter((file) => readFileSync(file).includes(key))).toEqual([])
})

test('if two of five plug-ins are faulty, the settings still show the tabs of the other three', async () => {
  const built = join(client.installed.resources, 'sample-plugin')
  const vite = [join(root, 'node_modules/vite/bin/vite.js'), 'build', '--outDir', built]
  const env = { PATH: process.env.PATH }
  execFileSync(process.execPath, vite, { cwd: join(root, 'tests/sample-plugin'), env, stdio: 'pipe' })
  const extensions = join(client.installed.work, 'extensions')
  for (const name of ['broken', 'faulty', 'first', 'second', 'third']) {
    for (const file of filesIn(built)) {
      const renamed = (text: string) => text.replaceAll('sampleplugin', name)
      const copy = join(extensions, name, renamed(relative(built, file)))
      mkdirSync(dirname(copy), { recursive: true })
      writeFileSync(copy, renamed(readFileSync(file, 'utf8')))
    }
  }
  writeFileSync(join(extensions, 'broken/mf-manifest.json'), '{"name": ')

  await client.restart()
  const lines = async () => (await client.page.consoleMessages()).map((line) => line.text()).join('\n')
  await waitUntil('the last plug-in', async () => (await lines()).includes('third activated successfully'))
  expect(await lines()).toContain('Failed to activate plugin faulty')
  await openTab('Tab of first')
  const tabs = await client.page.getByRole('button', { name: 'Tab of' }).allInnerTexts()
  expect(tabs).toEqual(['Tab of first', 'Tab of second', 'Tab of third'])
  // All plug-ins count the clicks in the same store, because they use the Pinia instance of the page.
  await button('Clicks: 0').click()
  await button('Tab of third').click()
  await button('Clicks: 1').click()
  await button('Clicks: 2').waitFor()
})

test('if the download of an update fails, the settings show an error, and the user can retry', async () => {
  const installer = Buffer.alloc(1024 ** 2, 'x')
  const sha512 = createHash('sha512').update(installer).digest('base64')
  let version = '0.0.1'
  let download: { response: ServerResponse; finish: () => void } | undefined
  const feed = await serveLocally(({ url }, response) => {
    if (url?.includes('.yml')) {
      const file = `{ url: Quorvix.AppImage, sha512: ${sha512}, size: ${installer.length} }`
      return void response.end(`version: ${version}\nreleaseNotes: Faster\nfiles: [${file}]\n`)
    }
    // Send half of the file, and then one byte at a time: the client only reports progress while it receives
    // data.
    let sent = installer.length / 2
    response.writeHead(200, { 'Content-Length': installer.length }).write(installer.subarray(0, sent))
    const trickle = setInterval(
      () => response.writableEnded || response.write(installer.subarray(sent, ++sent)),
      100,
    )
    response.on('close', () => clearInterval(trickle))
    download = { response, finish: () => response.end(installer.subarray(sent)) }
  })
  const { confPath, resources, work } = client.installed
  appendFileSync(confPath, `update_feed_url: ${feed}\n`)
  writeFileSync(join(resources, 'app-update.yml'), 'provider: generic\nupdaterCacheDirName: updates\n')
  writeFileSync(join(resources, 'Quorvix.AppImage'), 'old')
  vi.stubEnv('APPIMAGE', join(resources, 'Quorvix.AppImage'))
  vi.stubEnv('XDG_CACHE_HOME', work)
  await client.restart()

  await openTab('About')
  await button('Check for updates').click()
  await waitForText('You are using the latest version')
  version = '9.0.0'
  await button('OK').click()
  await button('Check for updates').click()
  await waitForText('Version 9.0.0 was found and is being downloaded.')
  await waitForText(/^50% · 0.5 MB \/ 1.0 MB/)

  download?.response.destroy()
  await waitForText('Update failed')
  await button('Retry').click()
  await waitForText(/^50% /)
  download?.finish()
  await waitForText('v9.0.0 New update is ready to install')
  expect(await client.page.getByText('Downloading update').count()).toBe(0)
})
