import { spawn } from 'node:child_process'
import { relative } from 'node:path'
import { demoAccount } from '../sandbox/engine/samples/demo-account.ts'
import { browserStartPath } from './browser-start.ts'
import { buildChangedBundles } from './build.ts'
import { getEngineEnvironment } from './engine-program.ts'
import { appFolder, pagesPort, root, workFolder } from './paths.ts'
import { isServerRunning, pagesAddress, servePages } from './pages-server.ts'
import { findRuntime, type Runtime } from './runtime.ts'

function exitWithError(message: string): never {
  console.error(message)
  process.exit(1)
}

function getErrorMessage(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

/**
 * Runs Electron's main process, and exits together with it. Electron runs in its own process group, because
 * it would otherwise receive each signal twice: from the terminal and from this process.
 */
function runShell({ command, args }: Runtime): void {
  const shell = spawn(command, [...args, appFolder], {
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
    env: { ...process.env, ...getEngineEnvironment(workFolder) },
    detached: process.platform !== 'win32',
  })
  let isStopping = false
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => {
      if (isStopping) return
      isStopping = true
      // On Windows, a signal would end Electron immediately, before the client has saved its data. So close
      // the connection to Electron instead, because the client then quits by itself.
      if (process.platform === 'win32') shell.disconnect()
      else shell.kill(signal)
    })
  }
  shell.on('exit', (code) => process.exit(code ?? 1))
}

export async function startClient(): Promise<void> {
  const isRunning = await isServerRunning()
  await buildChangedBundles()
  const runtime = await findRuntime()
  if (isRunning) {
    console.log('Quorvix is running already: its window comes to the front.')
  } else {
    try {
      await servePages(process.argv.includes('--dev'))
    } catch (error) {
      exitWithError(
        `Quorvix serves its pages on port ${pagesPort}, which another program has taken. (${getErrorMessage(error)})`,
      )
    }
    console.log(`Quorvix runs in ${runtime.name}.`)
    if (runtime.reason) console.log(`  ${runtime.reason}`)
    console.log(`  In any browser  ${pagesAddress}${browserStartPath}`)
    console.log(`  Sign in with    ${demoAccount.phone}, password ${demoAccount.password}`)
    console.log(`  Work folder     ${relative(root, workFolder)}`)
    console.log('  Ctrl+C stops it, with its engine.')
  }
  runShell(runtime)
}
