import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'

export type Command = [program: string, ...options: string[]]

const onWindows: Command[] = [['py', '-3'], ['python']]

/** Windows has a `python` that only leads to a shop, so each has to answer. */
function answers([program, ...options]: Command): boolean {
  const { stdout } = spawnSync(program, [...options, '--version'], { encoding: 'utf8', windowsHide: true })
  return stdout?.startsWith('Python 3') ?? false
}

function findPython(): Command | undefined {
  if (process.platform === 'win32') return onWindows.find(answers)
  const folders = (process.env.PATH ?? '').split(delimiter)
  return folders.some((folder) => existsSync(join(folder, 'python3'))) ? ['python3'] : undefined
}

/** What starts the Python of this machine. */
export function pythonCommand(): Command {
  const command = findPython()
  if (command) return command
  throw new Failure(
    t('此操作需要 Python 3，请先在本机安装', 'This takes Python 3: install it on this computer first'),
  )
}
