import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { PACKAGE_NAME, PACKAGE_VERSION } from '../../../../common/python-packages'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { takeOverPackages } from './package-folder'
import { pythonCommand, type Command } from './python-command'

const PIP = ['-u', '-X', 'utf8', '-m', 'pip']
/** Into the folder in which pip runs. */
const INSTALL = ['install', '--no-input', '--retries=1', '--no-user', '--target=.']

/** Without a version the latest; without a mirror from where this machine's pip is set to look. */
export function pipCommand(name: string, version: string, mirror: string): Command {
  if (!PACKAGE_NAME.test(name)) throw new Failure(t('包名无效', 'This is no package name'))
  if (!PACKAGE_VERSION.test(version)) throw new Failure(t('版本号无效', 'This is no version'))
  if (mirror && !/^https:\/\/\S+$/.test(mirror)) {
    throw new Failure(t('镜像必须是 HTTPS 地址', 'A mirror must be an HTTPS address'))
  }
  const source = mirror ? [`--index-url=${mirror}`] : []
  const wanted = version ? `${name}==${version}` : name
  return [...pythonCommand(), ...PIP, ...INSTALL, ...source, '--', wanted]
}

/** Answers whether pip has succeeded; only then does anything reach the folder. */
export async function installInto(
  folder: string,
  [program, ...options]: Command,
  print: (line: string) => void,
  signal: AbortSignal,
): Promise<boolean> {
  const fresh = mkdtempSync(join(tmpdir(), 'quorvix-pip-'))
  try {
    // In an empty folder, so that no name can mean a file.
    const pip = spawn(program, options, {
      cwd: fresh,
      env: { ...process.env, PIP_DISABLE_PIP_VERSION_CHECK: '1', PIP_ROOT_USER_ACTION: 'ignore' },
      stdio: ['ignore', 'pipe', 'pipe'],
      signal,
      windowsHide: true,
    })
    for (const output of [pip.stdout, pip.stderr]) createInterface(output).on('line', print)
    const [code] = await once(pip, 'close')
    if (code === 0) takeOverPackages(fresh, folder)
    return code === 0
  } finally {
    rmSync(fresh, { recursive: true, force: true, maxRetries: 3 })
  }
}
