import { execFile } from 'node:child_process'
import { basename, sep } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'
import { ENGINE_MODULE } from '@common/engine-events'
import { log } from '../base/log'
import { confPath, pythonCore } from '../base/paths'
import { getEngineCommand } from './command'

/**
 * If a search for running engines takes longer than this, the client continues as if there were none.
 * Otherwise the main window, which opens after the search, might never open.
 */
const QUERY_TIMEOUT_MS = 10_000

const isWindows = process.platform === 'win32'

function run(program: string, args: string[], variables: Record<string, string> = {}) {
  return promisify(execFile)(program, args, {
    env: { ...process.env, ...variables },
    windowsHide: true,
    maxBuffer: Infinity,
    timeout: QUERY_TIMEOUT_MS,
    killSignal: 'SIGKILL',
  })
}

/**
 * Runs a PowerShell script and returns the lines of its output. Pass values as `variables`, never as a part
 * of the script: PowerShell could execute such a part as code.
 */
async function runPowerShell(script: string, variables: Record<string, string> = {}): Promise<string[]> {
  const encoded = Buffer.from(script, 'utf16le').toString('base64')
  try {
    const { stdout } = await run(
      'powershell',
      ['-NoProfile', '-NonInteractive', '-EncodedCommand', encoded],
      variables,
    )
    return stdout
      .split(/\r?\n/)
      .map((line) => line.trim())
      .filter(Boolean)
  } catch (error) {
    log.error(`powershell error: ${error instanceof Error ? error.message : error}`)
    return []
  }
}

/**
 * Returns the process ids of all engines that belong to this client. These engines use the `conf.yaml` of
 * this client, or the Python program in its work folder. All other engines on the computer belong to other
 * clients.
 */
async function listEngines(conf = confPath): Promise<string[]> {
  const command = `${ENGINE_MODULE} --conf=`
  if (isWindows) {
    // If the path of a program contains spaces, Windows puts the path into quotes. The script removes these
    // quotes before it compares command lines.
    return runPowerShell(
      `Get-CimInstance Win32_Process |
        Where-Object { $_.Name -in $env:QUORVIX_ENGINE_PROGRAM, 'pythonw.exe' -and $_.CommandLine } |
        Where-Object {
          $line = $_.CommandLine.Replace('"', '')
          $line.IndexOf($env:QUORVIX_ENGINE + $env:QUORVIX_CONF, [StringComparison]::OrdinalIgnoreCase) -ge 0 -or
            ($line.IndexOf($env:QUORVIX_ENGINE, [StringComparison]::OrdinalIgnoreCase) -ge 0 -and
              $_.ExecutablePath -and
              $_.ExecutablePath.StartsWith($env:QUORVIX_PYTHON_CORE, [StringComparison]::OrdinalIgnoreCase)) } |
        ForEach-Object { $_.ProcessId }`,
      {
        QUORVIX_ENGINE: command,
        QUORVIX_CONF: conf,
        QUORVIX_ENGINE_PROGRAM: basename(getEngineCommand()[0]),
        QUORVIX_PYTHON_CORE: pythonCore + sep,
      },
    )
  }
  try {
    const { stdout } = await run('ps', ['axww', '-o', 'pid=,args='])
    return stdout
      .split('\n')
      .filter(
        (line) =>
          line.includes(command + conf) || (line.includes(command) && line.includes(pythonCore + sep)),
      )
      .map((line) => line.trim().split(' ', 1)[0] ?? '')
  } catch (error) {
    log.error(`ps error: ${error instanceof Error ? error.message : error}`)
    return []
  }
}

/** Whether an engine of this client is running. */
export async function checkPythonRpaProcess(conf = confPath): Promise<boolean> {
  return (await listEngines(conf)).length > 0
}

/** Kills all engines of this client, without sending them the stop command. */
export async function killEngines(): Promise<void> {
  const pids = await listEngines()
  log.warn(`强制结束引擎进程: ${pids.join(', ')}`)
  for (const pid of pids) await killProcessTree(pid)
}

/**
 * Kills a process. On Windows, also kills all processes that this process has started. Ignores errors,
 * because the process may already have ended.
 */
export async function killProcessTree(pid: string): Promise<void> {
  await (isWindows ? run('taskkill', ['/F', '/T', '/PID', pid]) : run('kill', ['-9', pid])).catch(() => {})
}

async function listPythonCorePids(): Promise<string[]> {
  if (!isWindows) return []
  return runPowerShell(
    `Get-CimInstance Win32_Process |
      Where-Object { $_.ExecutablePath -and
        $_.ExecutablePath.StartsWith($env:QUORVIX_PYTHON_CORE, [StringComparison]::OrdinalIgnoreCase) } |
      ForEach-Object { $_.ProcessId }`,
    { QUORVIX_PYTHON_CORE: pythonCore + sep },
  )
}

/**
 * Kills all processes whose program is in the engine's Python folder. As long as such a process is running,
 * Windows doesn't allow the folder to be replaced.
 */
export async function killStalePythonCoreProcesses(timeoutMs = 20_000): Promise<void> {
  let pids = await listPythonCorePids()
  if (pids.length === 0) return
  log.warn(`清理 python_core 残留进程 ${pids.length} 个: ${pids.join(', ')}`)
  for (const pid of pids) {
    await killProcessTree(pid)
  }
  const deadline = Date.now() + timeoutMs
  while (Date.now() < deadline) {
    pids = await listPythonCorePids()
    if (pids.length === 0) return
    await sleep(500)
  }
  log.warn(`killStalePythonCoreProcesses 超时，仍有残留: ${pids.join(', ')}`)
}
