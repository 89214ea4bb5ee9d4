import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { createInterface } from 'node:readline'
import { expect, onTestFinished, test, vi } from 'vitest'
import { EMIT_MARKER, ENGINE_MODULE } from '../../common/engine-events'
import { clientOf } from './client-of'
import { stopRunningEngine } from './engine-process'

/** Starts the engine with the same command line as the client. */
function runEngineCommand(workFolder: string, argument: string): ChildProcess {
  const script = join(import.meta.dirname, 'index.ts')
  const child = spawn(
    join(import.meta.dirname, '../../node_modules/.bin/jiti'),
    [script, '-m', ENGINE_MODULE, argument],
    {
      cwd: workFolder,
      env: { ...process.env, QUORVIX_TEST_CONTROLS: '1' },
      stdio: ['ignore', 'pipe', 'inherit'],
    },
  )
  onTestFinished(() => void child.kill('SIGKILL'))
  return child
}

async function nextEvent({ stdout }: ChildProcess) {
  const [line] = await once(createInterface({ input: stdout! }), 'line')
  // The client decodes each byte of the event as one character, so do the same here.
  return JSON.parse(Buffer.from(line.split(EMIT_MARKER)[1], 'base64').toString('latin1'))
}

async function start(workFolder: string) {
  const child = runEngineCommand(workFolder, '--conf=conf.yaml')
  const { type, msg } = await nextEvent(child)
  expect(type).toBe('sync_cancel')
  return { child, ...clientOf(msg.route_port) }
}

test('after the engine was killed, a new engine process still has the stored data', async () => {
  const workFolder = mkdtempSync(join(tmpdir(), 'quorvix-engine-'))
  onTestFinished(() => rmSync(workFolder, { recursive: true }))

  const killedEngine = await start(workFolder)
  await killedEngine.post('/scheduler/credential/create', { name: '邮箱', password: 'p' })
  const browser = await killedEngine.post<string>('/test/picker/browser', {})
  const hasBrowser = () =>
    fetch(`${browser}/json/version`).then(
      ({ ok }) => ok,
      () => false,
    )
  expect(await hasBrowser()).toBe(true)
  killedEngine.child.kill('SIGKILL')
  await expect.poll(hasBrowser, { timeout: 20_000 }).toBe(false)

  const replacedEngine = await start(workFolder)
  expect(await replacedEngine.get('/scheduler/credential/list')).toEqual([{ name: '邮箱' }])
  const event = nextEvent(replacedEngine.child)
  const tip = { type: 'tip', msg: '任务 "月报" 已开始 🚀' }
  await replacedEngine.steer('/test/emit', tip)
  expect(await event).toEqual(tip)

  const exitOfReplacedEngine = once(replacedEngine.child, 'exit')
  const lastEngine = await start(workFolder)
  expect(await exitOfReplacedEngine).toEqual([0, null])

  const exitOfLastEngine = once(lastEngine.child, 'exit')
  expect(await once(runEngineCommand(workFolder, '--stop="True"'), 'exit')).toEqual([0, null])
  expect(await exitOfLastEngine).toEqual([0, null])

  expect(await once(runEngineCommand(workFolder, '--stop=True'), 'exit')).toEqual([0, null])
}, 120_000)

/** A script that replaces PowerShell: prints the command line of the process whose id is in the query. */
const fakePowershell = `#!/bin/sh
for query; do :; done
pid=\${query#*ProcessId=}
exec ps -o args= -p "\${pid%%\\'*}"
`

test('on Windows, stopRunningEngine ends the running engine process', async () => {
  const workFolder = mkdtempSync(join(tmpdir(), 'quorvix-engine-'))
  onTestFinished(() => rmSync(workFolder, { recursive: true }))
  const { child } = await start(workFolder)
  const ended = once(child, 'exit')

  writeFileSync(join(workFolder, 'powershell'), fakePowershell, { mode: 0o755 })
  vi.stubEnv('PATH', workFolder + delimiter + process.env.PATH)
  vi.stubGlobal('process', Object.create(process, { platform: { value: 'win32' } }))
  onTestFinished(() => void vi.unstubAllGlobals())
  await stopRunningEngine(workFolder)
  expect(await ended).toEqual([0, null])
}, 60_000)
