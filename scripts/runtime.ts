import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { hasDisplay } from '../sandbox/host/display.ts'
import { root, sandboxFolder } from './layout.ts'

const INSTALL_LIMIT_MS = 60_000

const electronFolder = join(root, 'node_modules/electron')

function electronProgram(): string | undefined {
  const pathFile = join(electronFolder, 'path.txt')
  if (!existsSync(pathFile)) return undefined
  const program = join(electronFolder, 'dist', readFileSync(pathFile, 'utf8'))
  // Its libraries may be missing on this machine.
  return spawnSync(program, ['--version']).status === 0 ? program : undefined
}

/** Tried once for each installation of the packages; where there is no way to the download, it would cost time. */
function installElectron(): void {
  const tried = join(electronFolder, 'install-tried')
  if (existsSync(tried)) return
  writeFileSync(tried, '')
  console.log('Looking for Electron …')
  spawnSync(process.execPath, [join(electronFolder, 'install.js')], {
    stdio: 'ignore',
    timeout: INSTALL_LIMIT_MS,
  })
}

export interface Runtime {
  name: string
  command: string
  args: string[]
}

/** What runs the shell: Electron where it can be had and has a display, else Chromium with the stand-in. */
export function findRuntime(): Runtime {
  if (hasDisplay) {
    if (!electronProgram()) installElectron()
    const electron = electronProgram()
    const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : []
    if (electron) return { name: 'Electron', command: electron, args: asRoot }
  }
  return {
    name: hasDisplay
      ? 'Chromium, in place of Electron'
      : 'Chromium without windows, since there is no display',
    command: process.execPath,
    args: [join(sandboxFolder, 'desktop.cjs')],
  }
}
