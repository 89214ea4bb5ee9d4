import { spawnSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { installClient } from './installed-client.ts'

const client = installClient('remote_addr: http://localhost/\n')
afterAll(client.remove)

const enginePid = () => Number(readFileSync(join(client.work, 'sandbox-engine/engine.pid'), 'utf8'))

/**
 * Whether a process is running. `ps` also lists processes that have ended, in state Z, until their parent
 * process has read the exit code.
 */
function isAlive(pid: number): boolean {
  const { stdout } = spawnSync('ps', ['-o', 'stat=', '-p', String(pid)], { encoding: 'utf8' })
  return /^[^Z]/.test(stdout.trim())
}

/** Starts the client, and waits until its engine has reported the port. */
async function start(): Promise<void> {
  void client.run()
  const pages = await client.openPages()
  const main = await vi.waitUntil(() => pages().find((page) => page.url().endsWith('/boot.html')))
  await main.evaluate(() => window.desktopBridge?.ipc.invoke('main_window_onload'))
  await vi.waitUntil(() => client.log().includes('rozovovidor.scheduler message:'))
}

test('if the client or its engine was killed, a new engine starts and no old engine is left running', async () => {
  await start()
  const orphan = enginePid()
  // Pause the engine. Otherwise, it would end by itself as soon as the client is killed.
  process.kill(orphan, 'SIGSTOP')
  await client.stop('SIGKILL')
  expect(isAlive(orphan)).toBe(true)

  await start()
  expect(isAlive(orphan)).toBe(false)
  const killedEngine = enginePid()
  process.kill(killedEngine, 'SIGKILL')
  await vi.waitFor(() => {
    expect(enginePid()).not.toBe(killedEngine)
    expect(isAlive(enginePid())).toBe(true)
  })
  await client.stop()

  await start()
  expect(isAlive(enginePid())).toBe(true)
}, 180_000)
