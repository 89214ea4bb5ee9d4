import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { installClient } from './installed-client'

const SOON = { timeout: 20_000, interval: 100 }

const client = installClient('remote_addr: http://localhost/\n')
afterAll(client.remove)

const enginePid = () => Number(readFileSync(join(client.work, 'sandbox-engine/engine.pid'), 'utf8'))

function isAlive(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch {
    return false
  }
}

/** Starts the client and waits for its engine's port. */
async function start(): Promise<void> {
  void client.run()
  const pages = await client.openPages()
  const main = await vi.waitUntil(() => pages().find((page) => page.url().endsWith('/boot.html')), SOON)
  await main.evaluate(() => window.desktopBridge?.ipc.invoke('main_window_onload'))
  await vi.waitUntil(() => client.log().includes('rozovovidor.scheduler message:'), SOON)
}

test('starts again after the client or its engine was killed', async () => {
  await start()
  const orphan = enginePid()
  await client.stop('SIGKILL')
  expect(isAlive(orphan)).toBe(true)

  await start()
  expect(isAlive(orphan)).toBe(false)
  process.kill(enginePid(), 'SIGKILL')
  await vi.waitUntil(() => client.log().includes('exited with error code'), SOON)
  await client.stop()

  await start()
  expect(isAlive(enginePid())).toBe(true)
})
