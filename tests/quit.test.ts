import { spawnSync } from 'node:child_process'
import { existsSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { checkPythonRpaProcess } from '../main/engine/processes.ts'
import { installClient } from './installed-client.ts'

vi.mock('electron', () => ({ app: { isPackaged: false, getAppPath: () => '' } }))

const client = installClient('remote_addr: http://localhost/\n')
const stopFile = join(client.work, 'stop')
const savedFile = join(client.work, 'saved')

/**
 * A script that replaces the engine. If it's called to stop the engine, it returns immediately, but the
 * engine keeps running until the file `saved` exists.
 */
const engine = `#!/bin/sh
case "$*" in
  *--stop=*) touch stop; exit ;;
esac
echo '||emit||${btoa('{"type":"sync_cancel","msg":{"route_port":1}}')}'
while [ ! -e saved ]; do sleep 0.1; done
`
writeFileSync(join(client.work, 'python_core/python.exe'), engine)

async function openMainPage(): Promise<Page> {
  const pages = await client.openPages()
  return vi.waitUntil(() => pages().find((page) => page.url().endsWith('/boot.html')))
}

const close = (page: Page) => page.evaluate(() => window.desktopBridge?.ipc.send('window-close', {}))

/**
 * Starts the client. The client only starts its engine when the page of the main window has reported that
 * it's loaded.
 */
async function start() {
  const ended = client.run()
  const main = await openMainPage()
  await main.evaluate(() => window.desktopBridge?.ipc.invoke('main_window_onload'))
  await vi.waitUntil(() => client.log().includes('scheduler message'))
  return { main, ended }
}

beforeEach(() => [stopFile, savedFile].forEach((file) => rmSync(file, { force: true })))
afterAll(client.remove)

test.each<[string, (main: Page) => unknown]>([
  ['the last window is closed', close],
  ['the client receives two SIGTERM signals', () => [client.stop(), client.stop()]],
])('if %s, the client quits only after its engine has ended', async (_way, end) => {
  const { main, ended } = await start()
  void end(main)
  await vi.waitUntil(() => existsSync(stopFile))
  expect(await Promise.race([ended, sleep(2000, 'waits')])).toBe('waits')
  expect(
    main.context().pages(),
    'all windows and the tray icon are closed while the engine is still running',
  ).toEqual([])
  writeFileSync(savedFile, '')
  expect((await ended).code).toBe(0)
  expect(await checkPythonRpaProcess(client.confPath)).toBe(false)
  await client.stop()
})

test.each<[string, (main: Page) => Promise<unknown>]>([
  [
    'a second start while the client is quitting',
    async (main) => {
      await close(main)
      await vi.waitUntil(() => existsSync(stopFile))
      expect((await client.run()).code).toBe(0)
    },
  ],
  [
    'the command to install an update, although no update is available',
    (main) => main.evaluate(() => window.desktopBridge?.ipc.send('quit-and-install-updates')),
  ],
])(
  'if the user requests another start or an update, the client starts again after quitting: %s',
  async (_why, end) => {
    const { main, ended } = await start()
    await end(main)
    writeFileSync(savedFile, '')
    await ended
    // The client restarts by itself now. `stop` deletes the log and the port file of the previous run, and
    // `openMainPage` waits until the restarted client has written them again.
    await client.stop()
    await close(await openMainPage())
    await vi.waitUntil(() => spawnSync('pgrep', ['-f', client.work]).status === 1)
    await client.stop()
  },
)
