import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { ENGINE_MODULE } from '@common/engine-events'
import { showFailureAndExit } from '../failure-box'
import { log } from '../log'
import { appWorkPath, confPath, installDir, pythonExe } from '../paths'
import { msgFilter, sendToRender } from './messages'
import { checkPythonRpaProcess, killStalePythonCoreProcesses } from './processes'

const STOP_LIMIT_MS = 10_000

/** An engine that ends because it was asked to has not failed. */
let stopRequested = false

function engineEnv(): NodeJS.ProcessEnv {
  return { ...process.env, QUORVIX_APP_DIR: installDir, PYTHONNOUSERSITE: '1' }
}

export function reportEngineStartFailureAndExit(): Promise<never> {
  return showFailureAndExit(
    '程序引擎启动失败',
    '引擎未能启动，原因已写入日志。\n请重新打开 Quorvix 重试；若仍失败，请重启电脑后再试。',
  )
}

export async function startServer(): Promise<void> {
  if (await checkPythonRpaProcess()) {
    log.info(`${ENGINE_MODULE} is running`)
    return
  }
  log.info('正在启动服务')
  sendToRender('正在启动服务', 90)

  stopRequested = false
  let hasReported = false
  const engine = spawn(pythonExe, ['-m', ENGINE_MODULE, `--conf=${confPath}`], {
    cwd: appWorkPath,
    env: engineEnv(),
    windowsHide: true,
  })
  createInterface({ input: engine.stdout }).on('line', (line) => {
    if (msgFilter(line)) hasReported = true
    // For whoever has started the client in a terminal; the log file never holds it.
    else console.log(line)
  })
  engine.stderr.setEncoding('utf8').on('data', (text) => log.info(`${ENGINE_MODULE} stderr: ${text}`))
  engine.on('error', (error) => {
    log.error(`Failed to start ${ENGINE_MODULE}: ${error.message}`)
    void reportEngineStartFailureAndExit()
  })
  engine.on('exit', (code) => {
    if (code === 0) {
      log.info(`${ENGINE_MODULE} exited successfully.`)
      return
    }
    log.error(`${ENGINE_MODULE} exited with error code: ${code}`)
    if (stopRequested) return
    // Whoever was working goes on with a new engine.
    void (hasReported ? startServer() : reportEngineStartFailureAndExit())
  })
}

/** Asks the running engine to end. Its own end may come later than that of this command. */
export async function closeSubProcess(): Promise<void> {
  stopRequested = true
  try {
    const command = spawn(pythonExe, ['-m', ENGINE_MODULE, '--stop=True'], {
      cwd: appWorkPath,
      env: engineEnv(),
      windowsHide: true,
      stdio: 'ignore',
      timeout: STOP_LIMIT_MS,
      killSignal: 'SIGKILL',
    })
    const [code] = await once(command, 'exit')
    if (code !== 0) throw new Error(`The stop command ended with code ${code}`)
    log.info(`${ENGINE_MODULE} closeSubProcess success`)
  } catch (error) {
    log.error(`${ENGINE_MODULE} closeSubProcess error:`, error)
  }
}

export async function waitForBackendStop(limitMs = STOP_LIMIT_MS): Promise<boolean> {
  const end = Date.now() + limitMs
  while (Date.now() < end) {
    if (!(await checkPythonRpaProcess())) return true
    await sleep(300)
  }
  log.warn('waitForBackendStop 超时，后端可能仍在运行')
  return false
}

export async function stopBackendAndWait(): Promise<void> {
  await closeSubProcess()
  await waitForBackendStop()
}

export async function cleanupStaleBackend(): Promise<void> {
  await closeSubProcess()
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
