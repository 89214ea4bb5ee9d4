import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { hasDisplay } from '../sandbox/host/display.ts'
import { electronFolder, downloadElectron } from './fetch-electron.ts'
import { sandboxFolder } from './paths.ts'

export interface Runtime {
  name: string
  command: string
  args: string[]
  /** The reason why Electron can't be used, and what the user can do about it. */
  reason?: string
}

function installedElectron(): string | undefined {
  const pathFile = join(electronFolder, 'path.txt')
  return existsSync(pathFile) ? join(electronFolder, 'dist', readFileSync(pathFile, 'utf8')) : undefined
}

/**
 * Returns the path of Electron, and installs Electron first if it is missing. If the installation has failed,
 * it isn't tried again until the packages are installed again, because each attempt would delay the start.
 */
async function ensureElectron(): Promise<string | undefined> {
  const failed = join(electronFolder, 'install-failed')
  if (installedElectron() || existsSync(failed)) return installedElectron()
  if (!(await downloadElectron())) writeFileSync(failed, '')
  return installedElectron()
}

async function findElectron(): Promise<Runtime | { reason: string }> {
  const command = await ensureElectron()
  if (!command) {
    const { engines } = JSON.parse(readFileSync(join(electronFolder, 'package.json'), 'utf8'))
    return {
      reason: `Electron could not be fetched. To try again: npx install-electron, with Node ${engines.node}`,
    }
  }
  const args = process.getuid?.() === 0 ? ['--no-sandbox'] : []
  const { status, stderr, error } = spawnSync(command, [...args, '--version'], { encoding: 'utf8' })
  if (status === 0) return { name: 'Electron', command, args }
  return { reason: `Electron does not start here: ${error?.message ?? stderr.trim().split('\n')[0]}` }
}

/**
 * Returns the program that runs the client. This is Electron, if it can be installed and this computer has a
 * display. Otherwise, it is Chromium with the sandbox's replacement for Electron.
 */
export async function findRuntime(): Promise<Runtime> {
  const chromium = { command: process.execPath, args: [join(sandboxFolder, 'desktop.cjs')] }
  if (!hasDisplay) return { ...chromium, name: 'Chromium without windows, since there is no display' }
  const electron = await findElectron()
  return 'command' in electron
    ? electron
    : { ...chromium, ...electron, name: 'Chromium, in place of Electron' }
}
