import { spawn, type ChildProcess, type SpawnOptionsWithoutStdio } from 'node:child_process'
import { once } from 'node:events'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { ENGINE_MODULE } from '@common/engine-events'
import { log } from '../base/log'
import { appWorkPath, confPath, installDir } from '../base/paths'
import { withTimeout } from '../base/with-timeout'
import { getEngineCommand } from './command'
import { isEngineReadyMessage, msgFilter, sendToRender } from './messages'
import {
  checkPythonRpaProcess,
  killProcessTree,
  killEngines,
  killStalePythonCoreProcesses,
} from './processes'
import { decodeOutputLine } from './decode-output-line'

const STOP_TIMEOUT_MS = 10_000
const KILL_TIMEOUT_MS = 5000
/**
 * How long to wait before the first, second and third restart of the engine. If the engine then exits again,
 * it isn't restarted any more.
 */
const RESTART_DELAYS_MS = [500, 1000, 2000]
/** If the engine has run for at least this time, its restarts are counted from zero again. */
const STABLE_RUN_MS = 30_000

let stopRequest = new AbortController()
let isClientEnding = false
/**
 * The engine's process while the engine is starting. During this time, the engine may ignore the stop
 * command, so its process has to be killed instead.
 */
let startingEngine: ChildProcess | undefined
/**
 * A promise that resolves when the engine's process has exited. If the engine was started several times, only
 * the last process counts.
 */
let engineEnd: Promise<unknown> = Promise.resolve()

/**
 * Returns a signal that is aborted when the engine has to stop. Code that is just starting the engine has to
 * check this signal after each step.
 */
export function getEngineStopSignal(): AbortSignal {
  return stopRequest.signal
}

/**
 * Allows the engine to start again after it was stopped. A start that was in progress when the engine was
 * stopped remains cancelled.
 */
export function allowEngineStart(): void {
  if (!isClientEnding && stopRequest.signal.aborted) stopRequest = new AbortController()
}

function spawnEngine(argument: string, options: SpawnOptionsWithoutStdio = {}) {
  const [program, ...args] = getEngineCommand()
  return spawn(program, [...args, '-m', ENGINE_MODULE, argument], {
    cwd: appWorkPath,
    env: { ...process.env, QUORVIX_APP_DIR: installDir, PYTHONNOUSERSITE: '1' },
    windowsHide: true,
    ...options,
  })
}

/**
 * Starts the engine and waits until it exits. Returns for how many milliseconds the engine was ready. Throws
 * an error if the program can't be started.
 */
async function runEngine(): Promise<number> {
  log.info('正在启动服务')
  sendToRender('正在启动服务', 90)

  let readySince: number | undefined
  const engine = spawnEngine(`--conf=${confPath}`)
  const ended = once(engine, 'exit')
  startingEngine = engine
  engineEnd = ended.catch(() => {})
  createInterface({ input: engine.stdout }).on('line', (line) => {
    const payload = msgFilter(line)
    // `msgFilter` returns undefined if the line is no message. Such lines aren't written to the log file.
    // Print them for developers who run the client in a terminal.
    if (payload === undefined) console.log(line)
    else if (readySince === undefined && isEngineReadyMessage(payload)) {
      readySince = Date.now()
      startingEngine = undefined
    }
  })
  // Latin-1 keeps every byte as one character, so that `decodeOutputLine` can decode the complete line.
  createInterface({ input: engine.stderr.setEncoding('latin1') }).on('line', (line) =>
    log.info(`${ENGINE_MODULE} stderr: ${decodeOutputLine(Buffer.from(line, 'latin1'))}`),
  )
  engine.on('error', (error) => log.error(`Failed to start ${ENGINE_MODULE}: ${error.message}`))

  const [code, signal] = await ended
  startingEngine = undefined
  if (code === 0) log.info(`${ENGINE_MODULE} exited successfully.`)
  else log.error(`${ENGINE_MODULE} exited with error code: ${code ?? signal}`)
  return readySince === undefined ? 0 : Date.now() - readySince
}

/** Thrown if the engine has worked at first, but then exits after every restart. */
export class EngineLostError extends Error {}

/**
 * Starts the engine, and restarts it whenever it exits, until `stop` is aborted. Throws an error if the
 * engine exits too many times in a row.
 */
export async function startServer(stop: AbortSignal): Promise<void> {
  let failures = 0
  let wasReady = false
  while (!(await checkPythonRpaProcess())) {
    if (stop.aborted) return
    const readyForMs = await runEngine()
    wasReady ||= readyForMs > 0
    if (readyForMs >= STABLE_RUN_MS) failures = 0
    if (stop.aborted) return
    const delayMs = RESTART_DELAYS_MS[failures++]
    if (delayMs === undefined) {
      const reason = `${ENGINE_MODULE} has ended ${failures} times in a row`
      throw wasReady ? new EngineLostError(reason) : new Error(reason)
    }
    await sleep(delayMs)
  }
  log.info(`${ENGINE_MODULE} is running`)
}

async function sendStopCommand(): Promise<void> {
  try {
    const command = spawnEngine('--stop=True', { timeout: STOP_TIMEOUT_MS, killSignal: 'SIGKILL' })
    command.stdout.resume()
    command.stderr.resume()
    const [code] = await once(command, 'exit')
    if (code !== 0) throw new Error(`The stop command ended with code ${code}`)
    log.info(`${ENGINE_MODULE} closeSubProcess success`)
  } catch (error) {
    log.error(`${ENGINE_MODULE} closeSubProcess error:`, error)
  }
}

/**
 * Tells the engine to stop, and cancels a start in progress. The engine may still be running when this
 * function returns.
 */
async function closeSubProcess(): Promise<void> {
  stopRequest.abort()
  await sendStopCommand()
  if (startingEngine?.pid) await killProcessTree(String(startingEngine.pid))
}

async function waitForBackendStop(timeoutMs = STOP_TIMEOUT_MS): Promise<boolean> {
  const deadline = Date.now() + timeoutMs
  // Wait for the exit of the engine that this client has started. Only then search for other engine
  // processes, because each search takes about a second on Windows.
  await withTimeout(engineEnd, timeoutMs).catch(() => {})
  while (Date.now() < deadline) {
    if (!(await checkPythonRpaProcess())) return true
    await sleep(300)
  }
  log.warn('waitForBackendStop 超时，后端可能仍在运行')
  return false
}

/** Kills all engine processes of this client. Returns whether all of them have ended. */
export async function killEnginesAndCheckExit(): Promise<boolean> {
  await killEngines()
  return waitForBackendStop(KILL_TIMEOUT_MS)
}

export async function stopBackendAndWait(): Promise<void> {
  await closeSubProcess()
  if (!(await waitForBackendStop())) await killEnginesAndCheckExit()
}

/**
 * Stops the engine because the client quits, and prevents any new start. The client has to run until the
 * engine has stopped. Otherwise Windows would kill the engine together with the client, but not the programs
 * that the engine has started.
 */
export async function stopEngineForGood(): Promise<void> {
  isClientEnding = true
  await stopBackendAndWait()
  // If the engine has crashed, programs that it had started may still be running. End them, too.
  await killStalePythonCoreProcesses(KILL_TIMEOUT_MS)
}

/**
 * Stops an engine that is still running, so that a new engine can start. Unlike `stopBackendAndWait`, this
 * doesn't cancel a start in progress.
 */
export async function cleanupStaleBackend(): Promise<void> {
  await sendStopCommand()
  await killStalePythonCoreProcesses(10_000)
}

/**
 * Stops an engine that is still running although the client was closed. Otherwise this engine would block the
 * port and the files that the new engine needs.
 */
export async function cleanupStaleProcess(): Promise<void> {
  if (await checkPythonRpaProcess()) {
    log.warn('Another python setup is already running, stopping it before takeover.')
    await cleanupStaleBackend()
  } else {
    log.info('No other python setup found.')
  }
}
