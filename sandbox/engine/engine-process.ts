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

function commandLineOf(pid: string): string {
  if (process.platform === 'darwin') {
    return spawnSync('ps', ['-o', 'args=', '-p', pid], { encoding: 'utf8' }).stdout
  }
  try {
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8')
  } catch {
    return ''
  }
}

/** A process id may have passed to another program since it was written down, or to this very command. */
function isEngine(pid: string): boolean {
  const isThisCommand = [process.pid, process.ppid].includes(Number(pid))
  return !isThisCommand && commandLineOf(pid).includes(ENGINE_MODULE)
}

function signal(pid: string, name: 'SIGTERM' | 'SIGKILL'): void {
  try {
    process.kill(Number(pid), name)
  } catch (error) {
    // It has just ended by itself.
    if (errorCode(error) !== 'ESRCH') throw error
  }
}

async function hasEnded(pid: string): Promise<boolean> {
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
  const pid = readFileSync(file, 'utf8')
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
