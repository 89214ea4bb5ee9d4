import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { ENGINE_MODULE } from '../../common/engine-events'
import { getErrorCode } from './base/error-code'
import { getStateFolder } from './state/state'

const STOP_TIMEOUT_MS = 3000

/**
 * Whether this program was started in order to stop a running engine. The argument may contain quotes, as in
 * `--stop="True"`, if no command shell has removed them.
 */
export function isStopCommand(args: string[]): boolean {
  return args.some((arg) => /^--stop=(["']?)true\1$/i.test(arg))
}

function pidFile(workFolder: string): string {
  return join(getStateFolder(workFolder), 'engine.pid')
}

/**
 * Returns the output of a program such as `ps`. Throws an error if the program can't be started. If this
 * function returned an empty text instead, the caller would assume that the engine has ended.
 */
function readOutput(program: string, ...args: string[]): string {
  const { stdout, error } = spawnSync(program, args, { encoding: 'utf8', windowsHide: true })
  if (error) throw error
  return stdout
}

function readCommandLine(pid: number): string {
  if (process.platform === 'darwin') return readOutput('ps', '-o', 'args=', '-p', String(pid))
  if (process.platform === 'win32') {
    const query = `(Get-CimInstance Win32_Process -Filter 'ProcessId=${pid}').CommandLine`
    return readOutput('powershell', '-NoProfile', '-NonInteractive', '-Command', query)
  }
  try {
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8')
  } catch {
    return ''
  }
}

/**
 * Whether the process with this id is an engine. The id was read from a file. If the engine has ended since
 * then, the system may have given its id to another process, or even to this one.
 */
function isEngine(pid: number): boolean {
  const isThisCommand = [process.pid, process.ppid].includes(pid)
  return !isThisCommand && readCommandLine(pid).includes(ENGINE_MODULE)
}

function sendSignal(pid: number, name: 'SIGTERM' | 'SIGKILL'): void {
  try {
    process.kill(pid, name)
  } catch (error) {
    // Ignore the error which says that the process has already ended.
    if (getErrorCode(error) !== 'ESRCH') throw error
  }
}

async function waitForEnd(pid: number): Promise<boolean> {
  const deadline = Date.now() + STOP_TIMEOUT_MS
  while (isEngine(pid)) {
    if (Date.now() > deadline) return false
    await sleep(50)
  }
  return true
}

/** Stops the engine that is running in this work folder, if there is one, and waits until it has ended. */
export async function stopRunningEngine(workFolder: string): Promise<void> {
  const file = pidFile(workFolder)
  if (!existsSync(file)) return
  const pid = Number(readFileSync(file, 'utf8'))
  if (isEngine(pid)) {
    sendSignal(pid, 'SIGTERM')
    if (!(await waitForEnd(pid))) sendSignal(pid, 'SIGKILL')
  }
  rmSync(file, { force: true })
}

export function writePidFile(workFolder: string): void {
  mkdirSync(getStateFolder(workFolder), { recursive: true })
  writeFileSync(pidFile(workFolder), String(process.pid))
}
