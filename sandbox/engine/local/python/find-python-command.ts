import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'

export type Command = [program: string, ...options: string[]]

const windowsCommands: Command[] = [['py', '-3'], ['python']]

/**
 * Whether a command starts Python 3. The command has to be tried out, because Windows has a command `python`
 * that only opens the app store.
 */
function isPython3([program, ...options]: Command): boolean {
  const { stdout } = spawnSync(program, [...options, '--version'], { encoding: 'utf8', windowsHide: true })
  return stdout?.startsWith('Python 3') ?? false
}

function findPython(): Command | undefined {
  if (process.platform === 'win32') return windowsCommands.find(isPython3)
  const folders = (process.env.PATH ?? '').split(delimiter)
  return folders.some((folder) => existsSync(join(folder, 'python3'))) ? ['python3'] : undefined
}

/** Returns the command that starts Python 3 on this computer. Throws a Failure if Python is not installed. */
export function findPythonCommand(): Command {
  const command = findPython()
  if (command) return command
  throw new Failure(
    t('此操作需要 Python 3，请先在本机安装', 'This takes Python 3: install it on this computer first'),
  )
}
