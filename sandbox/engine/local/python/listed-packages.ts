/*
 * Brings the package folder of a robot up to its list of requirements, one package after another.
 * Packages that are present in a sufficient version are skipped without a log line. The first
 * failed installation ends the loop with a Failure, and the packages installed before it stay.
 */
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Requirement } from '../../state/rows/requirement'
import type { Host } from '../runs/interpreter/host'
import { versionIn } from './package-folder'
import { installInto, pipCommand } from './pip'

/** A newer version stays: another package may have brought it, and need it. */
function isMissing(folder: string, { packageName, packageVersion }: Requirement): boolean {
  const present = versionIn(folder, packageName)
  // The numeric comparison puts 1.9 before 1.10, where plain text order would do the opposite. An
  // empty required version accepts whatever version is present.
  return present === undefined || present.localeCompare(packageVersion, 'en', { numeric: true }) < 0
}

/** A robot that was copied or obtained brings the list of its packages, but not the packages. */
export async function installListed(
  host: Host,
  folder: string,
  listed: readonly Requirement[],
): Promise<void> {
  const { language, signal } = host
  const tell = (line: string, log_level: 'info' | 'warning') =>
    host.report({ log_type: 'flow', status: 'note', log_level, msg_str: line })

  for (const requirement of listed) {
    if (!isMissing(folder, requirement)) continue
    const { packageName, packageVersion, mirror } = requirement
    const name = `${packageName} ${packageVersion}`.trim()
    tell(t(`正在安装 Python 包 ${name}`, `Installing the Python package ${name}`)[language], 'info')
    // The output of pip is held back and reported only if the installation fails.
    const output: string[] = []
    const command = pipCommand(packageName, packageVersion, mirror)
    const keep = (line: unknown) => void output.push(String(line))
    // `keep` returns undefined, so a rejected installation counts as failed and its error joins
    // the output.
    if (await installInto(folder, command, keep, signal).catch(keep)) continue
    // If the run was stopped, this throws the reason for the abort, so that the stop isn't
    // reported as a failed installation.
    signal.throwIfAborted()
    for (const line of output) tell(line, 'warning')
    throw new Failure(
      t(
        `未能安装 Python 包 ${name}。请检查网络后重新运行，或在编辑器的“Python包管理”中换一个镜像安装。`,
        `The Python package ${name} could not be installed. Check the network and run again, or install it from another mirror under "Python package management" in the editor.`,
      ),
    )
  }
}
