import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { pagesPort, root } from '../scripts/paths.ts'

const started: ReturnType<typeof start>[] = []

/** Runs the same script as `npm start`. */
function start() {
  const script = spawn(process.execPath, [join(root, 'scripts/start.mjs')], {
    env: { ...process.env, DISPLAY: '', WAYLAND_DISPLAY: '' },
  })
  let output = ''
  for (const stream of [script.stdout, script.stderr]) stream.on('data', (text) => (output += text))
  const ended = new Promise<number | null>((resolve) => script.on('close', resolve))
  return { ended, output: () => output, end: (signal: NodeJS.Signals) => script.kill(signal) }
}

function run() {
  const one = start()
  started.push(one)
  return one
}

afterEach(async () => {
  for (const one of started) one.end('SIGINT')
  await Promise.all(started.splice(0).map(({ ended }) => ended))
})

const isServed = () =>
  fetch(`http://localhost:${pagesPort}/boot.html`).then(
    ({ ok }) => ok,
    () => false,
  )

beforeAll(async () => {
  if (await isServed()) {
    throw new Error(`Port ${pagesPort} is taken: stop the client that runs, then test again.`)
  }
})

async function expectEngineRuns(): Promise<void> {
  const browserStart = await fetch(`http://localhost:${pagesPort}/browser`)
  expect(await browserStart.text()).toContain('route_port')
}

test('if the client is already running, a second "npm start" prints a message and exits with code 0', async () => {
  const first = run()
  await vi.waitFor(() => expect(first.output()).toContain('Quorvix runs in'))
  expect(await isServed()).toBe(true)

  await expectEngineRuns()

  const second = run()
  expect(await second.ended).toBe(0)
  expect(second.output()).toContain('running already')
  expect(await isServed()).toBe(true)

  first.end('SIGINT')
  expect(await first.ended).toBe(0)
  expect(await isServed()).toBe(false)
})

test('if the script of "npm start" is killed, the client ends too', async () => {
  const { ended, output, end } = run()
  await vi.waitFor(() => expect(output()).toContain('Quorvix runs in'))
  await expectEngineRuns()
  end('SIGKILL')
  // `ended` also waits until the client has ended, because the client writes to the same output as the
  // script.
  expect(await ended).toBeNull()
})

test('if another program uses the port for the pages, "npm start" fails and prints the port number', async () => {
  const other = createServer((socket) => socket.end()).listen(pagesPort, 'localhost')
  await once(other, 'listening')
  const { ended, output } = run()
  expect(await ended).toBe(1)
  expect(output()).toContain(`port ${pagesPort}, which another program has taken`)
  other.close()
})
