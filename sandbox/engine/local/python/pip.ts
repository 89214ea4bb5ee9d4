import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { PACKAGE_NAME, PACKAGE_VERSION } from '../../../../common/python-packages'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { copyNewPackages } from './package-folder'
import { findPythonCommand, type Command } from './find-python-command'

const PIP = ['-u', '-X', 'utf8', '-m', 'pip']
/** Options of pip. `--target=.` installs packages to the folder in which pip is started. */
const INSTALL = ['install', '--no-input', '--retries=1', '--no-user', '--target=.']

/**
 * Returns the command that installs a Python package. If `version` is empty, the latest version is installed.
 * If `mirror` is empty, pip uses the package index that is configured on this computer.
 */
export function createInstallCommand(packageName: string, version: string, mirror: string): Command {
  if (!PACKAGE_NAME.test(packageName)) throw new Failure(t('包名无效', 'This is no package name'))
  if (!PACKAGE_VERSION.test(version)) throw new Failure(t('版本号无效', 'This is no version'))
  if (mirror && !/^https:\/\/\S+$/.test(mirror)) {
    throw new Failure(t('镜像必须是 HTTPS 地址', 'A mirror must be an HTTPS address'))
  }
  const source = mirror ? [`--index-url=${mirror}`] : []
  const wanted = version ? `${packageName}==${version}` : packageName
  return [...findPythonCommand(), ...PIP, ...INSTALL, ...source, '--', wanted]
}

/**
 * Runs a pip command, and resolves to whether it has succeeded. Only after a success, the new packages are
 * copied to `packageFolder`.
 */
export async function runInstallCommand(
  packageFolder: string,
  [program, ...options]: Command,
  print: (line: string) => void,
  signal: AbortSignal,
): Promise<boolean> {
  const newPackages = mkdtempSync(join(tmpdir(), 'quorvix-pip-'))
  try {
    // Start pip in an empty folder. In any other folder, pip could mistake the name of a package for the name
    // of a file.
    const pip = spawn(program, options, {
      cwd: newPackages,
      env: { ...process.env, PIP_DISABLE_PIP_VERSION_CHECK: '1', PIP_ROOT_USER_ACTION: 'ignore' },
      stdio: ['ignore', 'pipe', 'pipe'],
      signal,
      windowsHide: true,
    })
    for (const output of [pip.stdout, pip.stderr]) createInterface(output).on('line', print)
    const [code] = await once(pip, 'close')
    if (code === 0) copyNewPackages(newPackages, packageFolder)
    return code === 0
  } finally {
    rmSync(newPackages, { recursive: true, force: true, maxRetries: 3 })
  }
}
