import { spawn, type ChildProcess, type SpawnOptionsWithoutStdio } from 'node:child_process'
import { once } from 'node:events'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { ENGINE_MODULE } from '@common/engine-events'
import { log } from '../base/log'
import { appWorkPath, confPath, installDir } from '../base/paths'
import { withTimeout } from '../base/with-timeout'
import { engineCommand } from './command'
import { isReadyMessage, msgFilter, sendToRender } from './messages'
import { checkPythonRpaProcess, endTree, killEngines, killStalePythonCoreProcesses } from './processes'
import { readableText } from './readable-text'

const STOP_LIMIT_MS = 10_000
const KILL_LIMIT_MS = 5000
/** One for each further try. */
const RESTART_PAUSES_MS = [500, 1000, 2000]
/** An engine that has served this long starts a new count of tries when it ends. */
const STEADY_MS = 30_000

let stopRequest = new AbortController()
let isClientEnding = false
/** An engine that has not reported yet may not hear the stop command. */
let startingEngine: ChildProcess | undefined
/** Settles once the engine that was launched last has ended. */
let engineEnd: Promise<unknown> = Promise.resolve()

/** Tells a start that is under way that the engine is no longer wanted. */
export function stopSignal(): AbortSignal {
  return stopRequest.signal
}

/** Lets a new start follow a stop. What was begun before the stop stays called off. */
export function allowEngineStart(): void {
  if (!isClientEnding && stopRequest.signal.aborted) stopRequest = new AbortController()
}

function spawnEngine(argument: string, options: SpawnOptionsWithoutStdio = {}) {
  const [program, ...args] = engineCommand()
  return spawn(program, [...args, '-m', ENGINE_MODULE, argument], {
    cwd: appWorkPath,
    env: { ...process.env, QUORVIX_APP_DIR: installDir, PYTHONNOUSERSITE: '1' },
    windowsHide: true,
    ...options,
  })
}

/** Runs one engine to its end; answers for how long it has served. Fails when it can't be started. */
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
    // For whoever has started the client in a terminal; the log file never holds it.
    if (payload === undefined) console.log(line)
    else if (readySince === undefined && isReadyMessage(payload)) {
      readySince = Date.now()
      startingEngine = undefined
    }
  })
  // One character for each byte, until a whole line can be read.
  createInterface({ input: engine.stderr.setEncoding('latin1') }).on('line', (line) =>
    log.info(`${ENGINE_MODULE} stderr: ${readableText(Buffer.from(line, 'latin1'))}`),
  )
  engine.on('error', (error) => log.error(`Failed to start ${ENGINE_MODULE}: ${error.message}`))

  const [code, signal] = await ended
  startingEngine = undefined
  if (code === 0) log.info(`${ENGINE_MODULE} exited successfully.`)
  else log.error(`${ENGINE_MODULE} exited with error code: ${code ?? signal}`)
  return readySince === undefined ? 0 : Date.now() - readySince
}

/** Users were at work with an engine, and none can be kept running any more. */
export class EngineLostError extends Error {}

/** Keeps an engine running until its stop is requested. Fails when one after the other ends. */
export async function startServer(stop: AbortSignal): Promise<void> {
  let failures = 0
  let hasServed = false
  while (!(await checkPythonRpaProcess())) {
    if (stop.aborted) return
    const servedFor = await runEngine()
    hasServed ||= servedFor > 0
    if (servedFor >= STEADY_MS) failures = 0
    if (stop.aborted) return
    const pause = RESTART_PAUSES_MS[failures++]
    if (pause === undefined) {
      const reason = `${ENGINE_MODULE} has ended ${failures} times in a row`
      throw hasServed ? new EngineLostError(reason) : new Error(reason)
    }
    await sleep(pause)
  }
  log.info(`${ENGINE_MODULE} is running`)
}

async function sendStopCommand(): Promise<void> {
  try {
    const command = spawnEngine('--stop=True', { timeout: STOP_LIMIT_MS, killSignal: 'SIGKILL' })
    command.stdout.resume()
    command.stderr.resume()
    const [code] = await once(command, 'exit')
    if (code !== 0) throw new Error(`The stop command ended with code ${code}`)
    log.info(`${ENGINE_MODULE} closeSubProcess success`)
  } catch (error) {
    log.error(`${ENGINE_MODULE} closeSubProcess error:`, error)
  }
}

/** Asks the running engine to end, and calls off every start. Its end may come later than that of the command. */
async function closeSubProcess(): Promise<void> {
  stopRequest.abort()
  await sendStopCommand()
  if (startingEngine?.pid) await endTree(String(startingEngine.pid))
}

async function waitForBackendStop(limitMs = STOP_LIMIT_MS): Promise<boolean> {
  const end = Date.now() + limitMs
  // First, since Windows takes about a second for each look at its processes.
  await withTimeout(engineEnd, limitMs).catch(() => {})
  while (Date.now() < end) {
    if (!(await checkPythonRpaProcess())) return true
    await sleep(300)
  }
  log.warn('waitForBackendStop 超时，后端可能仍在运行')
  return false
}

/** Answers whether no engine is left. */
export async function endByForce(): Promise<boolean> {
  await killEngines()
  return waitForBackendStop(KILL_LIMIT_MS)
}

export async function stopBackendAndWait(): Promise<void> {
  await closeSubProcess()
  if (!(await waitForBackendStop())) await endByForce()
}

/**
 * The client ends, and no engine may be started from here on. The client has to wait: Windows ends the engine
 * together with it, while the engine's own processes would run on.
 */
export async function stopEngineForGood(): Promise<void> {
  isClientEnding = true
  await stopBackendAndWait()
  // What an engine has started before it broke down.
  await killStalePythonCoreProcesses(KILL_LIMIT_MS)
}

/** Makes room for a start, and so calls none off. */
export async function cleanupStaleBackend(): Promise<void> {
  await sendStopCommand()
  await killStalePythonCoreProcesses(10_000)
}

/** An engine left from an earlier start would keep its port and its files. */
export async function cleanupStaleProcess(): Promise<void> {
  if (await checkPythonRpaProcess()) {
    log.warn('Another python setup is already running, stopping it before takeover.')
    await cleanupStaleBackend()
  } else {
    log.info('No other python setup found.')
  }
}
