import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { findChromium } from '../sandbox/host/find-chromium.mjs'

const root = join(import.meta.dirname, '..')

/** Runs a command in the project's folder. If the command fails, this process exits with the same code. */
export function runCommand(command, args, options = {}) {
  const result = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
    ...options,
  })
  if (result.status !== 0) process.exit(result.status ?? 1)
}

/** Returns the packages that a lock file of npm contains, by their folders. */
function packagesIn(file) {
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')).packages : {}
}

function installPackages() {
  const installed = packagesIn(join(root, 'node_modules/.package-lock.json'))
  const isMissing = ([folder, { version, optional }]) =>
    folder && !optional && installed[folder]?.version !== version
  if (!Object.entries(packagesIn(join(root, 'package-lock.json'))).some(isMissing)) return
  console.log('Installing packages …')
  // Like `npm ci`, this installs the versions from the lock file. But if there is no network, it doesn't
  // delete the installed packages.
  runCommand('npm', ['install', '--no-save', '--loglevel=error'])
}

/** Installs a program if it is missing. If this isn't possible, tells the user what to install, and exits. */
function installProgram(name, isInstalled, packages, advice) {
  if (isInstalled()) return
  const isRoot = process.getuid?.() === 0
  if (isRoot && existsSync('/usr/bin/apt-get')) {
    console.log(`Installing ${name} …`)
    const quiet = {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }
    runCommand('apt-get', ['update', '-qq'], quiet)
    runCommand('apt-get', ['install', '-y', '-qq', ...packages], quiet)
  }
  if (isInstalled()) return
  console.error(`Quorvix needs ${name}: ${advice}.`)
  process.exit(1)
}

function installChromium() {
  const source = process.platform === 'linux' ? 'the package "chromium"' : 'Microsoft Edge or Google Chrome'
  const advice = `install ${source}, or name a browser in CHROMIUM_PATH`
  installProgram('Chromium', findChromium, ['chromium', 'fonts-noto-cjk'], advice)
}

/** Installs Python if it is missing. Only the tests and robots with Python code need it. */
export function installPython() {
  const isPipInstalled = () => spawnSync('python3', ['-m', 'pip', '--version']).status === 0
  const advice = 'install the packages "python3" and "python3-pip" to run its tests'
  installProgram('Python', isPipInstalled, ['python3', 'python3-pip'], advice)
}

/**
 * Installs everything that the project needs on this computer. Does nothing if everything is already
 * installed.
 */
export function setUp() {
  installPackages()
  installChromium()
}
