import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { findChromium } from '../sandbox/host/find-chromium.mjs'

const root = join(import.meta.dirname, '..')

/** Runs a command in the project's folder; the process ends with it when it fails. */
export function run(command, args, options = {}) {
  const result = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
    ...options,
  })
  if (result.status !== 0) process.exit(result.status ?? 1)
}

/** The packages that a lock file of npm lists, by their folders. */
function packagesIn(file) {
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')).packages : {}
}

function installPackages() {
  const installed = packagesIn(join(root, 'node_modules/.package-lock.json'))
  const isMissing = ([folder, { version, optional }]) =>
    folder && !optional && installed[folder]?.version !== version
  if (!Object.entries(packagesIn(join(root, 'package-lock.json'))).some(isMissing)) return
  console.log('Installing packages …')
  // Follows the lock file as `npm ci` does, but without a network it leaves what is there in place.
  run('npm', ['install', '--no-save', '--loglevel=error'])
}

/** Takes what is missing from the system's packages where it may, and else says what to install. */
function installProgram(name, isThere, packages, advice) {
  if (isThere()) return
  const isRoot = process.getuid?.() === 0
  if (isRoot && existsSync('/usr/bin/apt-get')) {
    console.log(`Installing ${name} …`)
    const quiet = {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }
    run('apt-get', ['update', '-qq'], quiet)
    run('apt-get', ['install', '-y', '-qq', ...packages], quiet)
  }
  if (isThere()) return
  console.error(`Quorvix needs ${name}: ${advice}.`)
  process.exit(1)
}

function installChromium() {
  const source = process.platform === 'linux' ? 'the package "chromium"' : 'Microsoft Edge or Google Chrome'
  const advice = `install ${source}, or name a browser in CHROMIUM_PATH`
  installProgram('Chromium', findChromium, ['chromium', 'fonts-noto-cjk'], advice)
}

/** Only robots with Python in them need it, and so do the tests. */
export function installPython() {
  const starts = () => spawnSync('python3', ['-m', 'pip', '--version']).status === 0
  const advice = 'install the packages "python3" and "python3-pip" to run its tests'
  installProgram('Python', starts, ['python3', 'python3-pip'], advice)
}

/** Brings what the project needs on this machine; quick when all is there. */
export function setUp() {
  installPackages()
  installChromium()
}
