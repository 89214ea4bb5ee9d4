import { execFile } from 'node:child_process'
import { basename, sep } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'
import { ENGINE_MODULE } from '@common/engine-events'
import { log } from '../base/log'
import { confPath, pythonCore } from '../base/paths'
import { engineCommand } from './command'

/** The first window waits for such a query; one that hangs counts as having found nothing. */
const QUERY_LIMIT_MS = 10_000

const isWindows = process.platform === 'win32'

function run(program: string, args: string[], variables: Record<string, string> = {}) {
  return promisify(execFile)(program, args, {
    env: { ...process.env, ...variables },
    windowsHide: true,
    maxBuffer: Infinity,
    timeout: QUERY_LIMIT_MS,
    killSignal: 'SIGKILL',
  })
}

/** Lines that a PowerShell script prints. What it works on comes in as variables, never as part of the script. */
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
 * The engines of this client, whoever started them: those with its settings, and those left in its folder by an
 * installation that stood elsewhere. Any other engine on the machine has a client or a user of its own.
 */
async function listEngines(conf = confPath): Promise<string[]> {
  const command = `${ENGINE_MODULE} --conf=`
  if (isWindows) {
    // The command line quotes a path with blanks together with its option.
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
        QUORVIX_ENGINE_PROGRAM: basename(engineCommand()[0]),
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

export async function checkPythonRpaProcess(conf = confPath): Promise<boolean> {
  return (await listEngines(conf)).length > 0
}

/** For engines that don't hear the stop command. */
export async function killEngines(): Promise<void> {
  const pids = await listEngines()
  log.warn(`强制结束引擎进程: ${pids.join(', ')}`)
  for (const pid of pids) await endTree(pid)
}

/** Ends a process, on Windows with all that it has started. It may have ended by itself meanwhile. */
export async function endTree(pid: string): Promise<void> {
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

/** Ends whatever still runs from the engine's folder, which Windows would not let us replace otherwise. */
export async function killStalePythonCoreProcesses(limitMs = 20_000): Promise<void> {
  let pids = await listPythonCorePids()
  if (pids.length === 0) return
  log.warn(`清理 python_core 残留进程 ${pids.length} 个: ${pids.join(', ')}`)
  for (const pid of pids) {
    await endTree(pid)
  }
  const end = Date.now() + limitMs
  while (Date.now() < end) {
    pids = await listPythonCorePids()
    if (pids.length === 0) return
    await sleep(500)
  }
  log.warn(`killStalePythonCoreProcesses 超时，仍有残留: ${pids.join(', ')}`)
}
