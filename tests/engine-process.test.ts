import { chmodSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ENGINE_COMMAND_VARIABLE } from '@common/engine-events'
import { startServer, stopBackendAndWait, getEngineStopSignal } from '../main/engine/control.ts'
import { checkPythonRpaProcess } from '../main/engine/processes.ts'
import { startEngineOnFirstPageLoad, startEngineAtNextPageLoad } from '../main/engine/start.ts'
import { createWindow } from '../main/windows/windows.ts'

const { folder, exit, showMessageBox, setAlwaysOnTop, send } = await vi.hoisted(async () => {
  const { mkdtempSync } = await import('node:fs')
  const { tmpdir } = await import('node:os')
  return {
    folder: mkdtempSync(`${tmpdir()}/quorvix with blanks-`),
    exit: vi.fn(),
    showMessageBox: vi.fn(),
    setAlwaysOnTop: vi.fn(),
    send: vi.fn(),
  }
})
vi.mock('electron', () => ({
  app: {
    isPackaged: true,
    getAppPath: () => `${folder}/install/resources/app`,
    getPath: () => `${folder}/work`,
    exit,
  },
  dialog: { showMessageBox },
  BrowserWindow: class {
    static getAllWindows = () => [{ setAlwaysOnTop }]
    webContents = { on() {}, setWindowOpenHandler() {}, send }
    isDestroyed() {
      return false
    }
  },
}))

/**
 * Installs a script that replaces the engine and runs the JavaScript code `code`. With the argument
 * `--stop=True`, the script ends the running engine instead.
 */
function installEngine(code: string): void {
  const python = `${folder}/work/python_core/python.exe`
  const script = `#!/usr/bin/env node
const { readFileSync, rmSync, writeFileSync } = require('node:fs')
const { setTimeout: sleep } = require('node:timers/promises')
if (process.argv.includes('--stop=True')) {
  const pid = Number(readFileSync('pid', 'utf8'))
  rmSync('pid')
  process.kill(pid)
  process.exit()
}
writeFileSync('pid', String(process.pid))
process.on('exit', () => rmSync('pid'))
async function work() { ${code} }
work()
`
  writeFileSync(python, script)
  chmodSync(python, 0o755)
}

const messages = () => send.mock.calls.map(([, message]) => message)

beforeEach(() => {
  mkdirSync(`${folder}/work/python_core`, { recursive: true })
  vi.clearAllMocks()
  createWindow({}, 'main')
  startEngineAtNextPageLoad()
})

afterEach(stopBackendAndWait)

test('if the engine writes a message in two parts, the main process sends the page one complete message', async () => {
  installEngine(`
    process.stdout.write('starting\\n||emit||"first"\\r\\n||emit||' + process.argv.slice(2).join(' '))
    process.stderr.write('||emit||not for pages\\n')
    await sleep(50)
    process.stdout.write(' ' + process.env.QUORVIX_APP_DIR + '\\n||emit||last\\n')
    setInterval(() => {}, 1000)`)
  startEngineOnFirstPageLoad()
  startEngineOnFirstPageLoad()

  await vi.waitFor(() => expect(messages()).toContain('last'))
  expect(messages().slice(-3)).toEqual([
    'first',
    `-m rozovovidor.scheduler --conf=${folder}/install/resources/conf.yaml ${folder}/install`,
    'last',
  ])
  // The client's pages decode each byte of a message to one character, so the message must only contain ASCII
  // characters.
  const progress = atob(messages()[0])
  expect(progress).toMatch(/^[\x20-\x7e]+$/)
  expect(JSON.parse(progress)).toEqual({ type: 'sync', msg: { msg: '正在初始化', step: 10 } })
  expect(await checkPythonRpaProcess()).toBe(true)

  await stopBackendAndWait()
  expect(await checkPythonRpaProcess()).toBe(false)
  expect(showMessageBox).not.toHaveBeenCalled()
})

const READY = btoa(JSON.stringify({ type: 'sync_cancel', msg: { route_port: 1 } }))
const reportReadyAndKeepRunning = `console.log('||emit||${READY}'); setInterval(() => {}, 1000)`
const countReadyMessages = () => messages().filter((message) => message === READY).length
const enginePid = () => Number(readFileSync(`${folder}/work/pid`, 'utf8'))

test.each([
  ['during the start', `console.log('||emit||tip'); process.exit(3)`, '程序引擎启动失败'],
  [
    'after a successful start',
    `console.log('||emit||${READY}'); setTimeout(() => process.exit(0), 100)`,
    '程序引擎意外退出',
  ],
])(
  'if the engine exits unexpectedly four times in a row, the client shows an error and quits: %s',
  async (_when, code, message) => {
    installEngine(code)
    startEngineOnFirstPageLoad()
    await vi.waitFor(() => expect(exit).toHaveBeenCalledWith(1))
    expect(showMessageBox).toHaveBeenCalledWith(expect.objectContaining({ message }))
    // The client's windows must stop staying on top before the message box opens. Otherwise, they could cover
    // the message box.
    expect(setAlwaysOnTop).toHaveBeenCalledBefore(showMessageBox)
    expect(messages().filter((message) => ['tip', READY].includes(message))).toHaveLength(4)
  },
)

test('if another program ends the engine, the client starts the engine again, even after exit code 0', async () => {
  installEngine(`process.on('SIGTERM', () => process.exit(0)); ${reportReadyAndKeepRunning}`)
  startEngineOnFirstPageLoad()
  await vi.waitUntil(() => countReadyMessages() === 1)
  process.kill(enginePid())
  await vi.waitUntil(() => countReadyMessages() === 2)
})

test('if stopBackendAndWait is called during the start of the engine, the start is cancelled', async () => {
  installEngine(reportReadyAndKeepRunning)
  const running = startServer(getEngineStopSignal())
  await stopBackendAndWait()
  await running
  expect(countReadyMessages()).toBe(0)
  expect(await checkPythonRpaProcess()).toBe(false)
})

test('if the engine ignores the stop command while starting, stopBackendAndWait kills the engine', async () => {
  installEngine(`rmSync('pid'); console.log('||emit||young'); setInterval(() => {}, 1000)`)
  startEngineOnFirstPageLoad()
  await vi.waitUntil(() => messages().includes('young'))
  await stopBackendAndWait()
  expect(await checkPythonRpaProcess()).toBe(false)
})

test('if the engine ignores the signal SIGTERM, stopBackendAndWait still ends the engine', async () => {
  installEngine(`process.on('SIGTERM', () => {}); ${reportReadyAndKeepRunning}`)
  startEngineOnFirstPageLoad()
  await vi.waitUntil(() => countReadyMessages() === 1)
  await stopBackendAndWait()
  expect(await checkPythonRpaProcess()).toBe(false)
  startEngineAtNextPageLoad()
  startEngineOnFirstPageLoad()
  await vi.waitUntil(() => countReadyMessages() === 2)
})

test("an installed client ignores the environment variable that replaces the engine's start command", async () => {
  vi.stubEnv(ENGINE_COMMAND_VARIABLE, JSON.stringify(['false']))
  installEngine(reportReadyAndKeepRunning)
  startEngineOnFirstPageLoad()
  await vi.waitUntil(() => countReadyMessages() === 1)
})
