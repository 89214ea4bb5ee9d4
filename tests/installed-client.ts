import { spawn } from 'node:child_process'
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { chromium, type Page } from 'playwright'
import { installSandboxEngine } from '../scripts/engine-program.ts'
import { appFolder, root, sandboxFolder } from '../scripts/paths.ts'
import { waitUntil } from './wait-until.ts'

/** Copies the built client to a new folder, with the same structure as after an installation. */
export function installClient(conf?: string) {
  // The folder has to be inside the project. Otherwise, the client wouldn't find the package `electron`.
  const folder = mkdtempSync(join(root, 'out/installed-'))
  const resources = join(folder, 'resources')
  const work = join(folder, 'work')
  const portFile = join(work, 'chromium/DevToolsActivePort')
  const logFile = join(work, 'logs/main.log')
  const confPath = join(resources, 'conf.yaml')
  cpSync(appFolder, join(resources, 'app'), {
    recursive: true,
    filter: (path) => path !== join(appFolder, 'data'),
  })
  mkdirSync(work)
  installSandboxEngine(work)
  if (conf !== undefined) writeFileSync(confPath, conf)

  const runs: { stop: (signal: NodeJS.Signals) => void; ended: Promise<unknown> }[] = []

  /** Starts the client. When the client has ended, the promise resolves to its exit code and output. */
  function run(env: NodeJS.ProcessEnv = {}) {
    const client = spawn(
      process.execPath,
      [
        join(sandboxFolder, 'desktop.cjs'),
        '--packaged',
        '--headless',
        `--user-data-dir=${work}`,
        '--remote-debugging-port=0',
        join(resources, 'app'),
      ],
      { cwd: folder, env: { ...process.env, ...env } },
    )
    let output = ''
    for (const stream of [client.stdout, client.stderr]) stream.on('data', (text) => (output += text))
    const ended = new Promise<{ code: number | null; output: string }>((resolve) =>
      client.on('close', (code) => resolve({ code, output })),
    )
    runs.push({ ended, stop: (signal) => client.kill(signal) })
    return ended
  }

  /**
   * Waits for the client's main window. Resolves to a function that returns all open pages.
   */
  async function openPages(): Promise<() => Page[]> {
    await waitUntil('the main window', () => existsSync(portFile) && log().includes('app show'))
    const [port] = readFileSync(portFile, 'utf8').split('\n')
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
    return () => browser.contexts().flatMap((context) => context.pages())
  }

  const log = () => (existsSync(logFile) ? readFileSync(logFile, 'utf8') : '')

  async function stop(signal: NodeJS.Signals = 'SIGTERM'): Promise<void> {
    for (const one of runs) one.stop(signal)
    await Promise.all(runs.map(({ ended }) => ended))
    // After the next start, `openPages` waits until these files exist. So delete the files of this run.
    rmSync(portFile, { force: true })
    rmSync(logFile, { force: true })
  }

  async function remove(): Promise<void> {
    await stop()
    rmSync(folder, { recursive: true, force: true })
  }

  return { resources, confPath, work, run, openPages, log, stop, remove }
}
