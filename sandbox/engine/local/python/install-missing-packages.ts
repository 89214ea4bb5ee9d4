import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Requirement } from '../../state/rows/requirement'
import type { Host } from '../runs/interpreter/host'
import { findInstalledVersion } from './package-folder'
import { runInstallCommand, createInstallCommand } from './pip'

/**
 * Whether a package is missing, or older than the version that the robot needs. A newer version is kept,
 * because another package may need it.
 */
function isMissing(folder: string, { packageName, packageVersion }: Requirement): boolean {
  const present = findInstalledVersion(folder, packageName)
  return present === undefined || present.localeCompare(packageVersion, 'en', { numeric: true }) < 0
}

/**
 * Installs the Python packages that a robot needs but that are missing on this computer. If a robot was
 * copied, or obtained from another user, it comes with the list of its packages, but without the packages.
 */
export async function installMissingPackages(
  host: Host,
  packageFolder: string,
  requirements: readonly Requirement[],
): Promise<void> {
  const { language, signal } = host
  const log = (line: string, log_level: 'info' | 'warning') =>
    host.report({ log_type: 'flow', status: 'note', log_level, msg_str: line })

  for (const requirement of requirements) {
    if (!isMissing(packageFolder, requirement)) continue
    const { packageName, packageVersion, mirror } = requirement
    const name = `${packageName} ${packageVersion}`.trim()
    log(t(`正在安装 Python 包 ${name}`, `Installing the Python package ${name}`)[language], 'info')
    const output: string[] = []
    const command = createInstallCommand(packageName, packageVersion, mirror)
    const keepOutput = (line: unknown) => void output.push(String(line))
    if (await runInstallCommand(packageFolder, command, keepOutput, signal).catch(keepOutput)) continue
    signal.throwIfAborted()
    for (const line of output) log(line, 'warning')
    throw new Failure(
      t(
        `未能安装 Python 包 ${name}。请检查网络后重新运行，或在编辑器的“Python包管理”中换一个镜像安装。`,
        `The Python package ${name} could not be installed. Check the network and run again, or install it from another mirror under "Python package management" in the editor.`,
      ),
    )
  }
}
