import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { ENGINE_MODULE } from '../../common/engine-events'
import { errorCode } from './base/error-code'
import { stateFolder } from './state/state'

const END_LIMIT_MS = 3000

/** The shell writes `--stop="True"`; without a command shell in between, the quotes arrive too. */
export function isStopCommand(args: string[]): boolean {
  return args.some((arg) => /^--stop=(["']?)true\1$/i.test(arg))
}

function pidFile(workFolder: string): string {
  return join(stateFolder(workFolder), 'engine.pid')
}

/** Fails where that can't be asked: an engine that still runs would pass for one that has ended. */
function printedBy(program: string, ...args: string[]): string {
  const { stdout, error } = spawnSync(program, args, { encoding: 'utf8', windowsHide: true })
  if (error) throw error
  return stdout
}

function commandLineOf(pid: number): string {
  if (process.platform === 'darwin') return printedBy('ps', '-o', 'args=', '-p', String(pid))
  if (process.platform === 'win32') {
    const query = `(Get-CimInstance Win32_Process -Filter 'ProcessId=${pid}').CommandLine`
    return printedBy('powershell', '-NoProfile', '-NonInteractive', '-Command', query)
  }
  try {
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8')
  } catch {
    return ''
  }
}

/** A process id may have passed to another program since it was written down, or to this very command. */
function isEngine(pid: number): boolean {
  const isThisCommand = [process.pid, process.ppid].includes(pid)
  return !isThisCommand && commandLineOf(pid).includes(ENGINE_MODULE)
}

function signal(pid: number, name: 'SIGTERM' | 'SIGKILL'): void {
  try {
    process.kill(pid, name)
  } catch (error) {
    // It has just ended by itself.
    if (errorCode(error) !== 'ESRCH') throw error
  }
}

async function hasEnded(pid: number): Promise<boolean> {
  const limit = Date.now() + END_LIMIT_MS
  while (isEngine(pid)) {
    if (Date.now() > limit) return false
    await sleep(50)
  }
  return true
}

/** Ends the engine of this work folder, if one runs, and waits for its end. */
export async function stopRunningEngine(workFolder: string): Promise<void> {
  const file = pidFile(workFolder)
  if (!existsSync(file)) return
  const pid = Number(readFileSync(file, 'utf8'))
  if (isEngine(pid)) {
    signal(pid, 'SIGTERM')
    if (!(await hasEnded(pid))) signal(pid, 'SIGKILL')
  }
  rmSync(file, { force: true })
}

export function noteRunningEngine(workFolder: string): void {
  mkdirSync(stateFolder(workFolder), { recursive: true })
  writeFileSync(pidFile(workFolder), String(process.pid))
}
