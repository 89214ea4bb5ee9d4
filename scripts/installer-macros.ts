import { readdirSync } from 'node:fs'
import { join, relative, win32 } from 'node:path'

const macro = (name: string, paths: readonly string[]) =>
  [`!macro ${name} DO`, ...paths.map((path) => `  !insertmacro \${DO} "${path}"`), '!macroend\n'].join('\n')

/**
 * Creates the macros that the installer script `build/installer.nsh` needs. They repeat an instruction for
 * each installed file, or for each installed folder.
 */
export function createInstallerMacros(programFolder: string): string {
  const entries = readdirSync(programFolder, { recursive: true, withFileTypes: true }).map((entry) => ({
    isFolder: entry.isDirectory(),
    path: relative(programFolder, join(entry.parentPath, entry.name)).replaceAll('/', win32.sep),
  }))
  const paths = (isFolder: boolean) =>
    entries.flatMap((entry) => (entry.isFolder === isFolder ? entry.path : [])).toSorted()
  // List subfolders before the folders that contain them, because only empty folders can be removed.
  return macro('eachInstalledFile', paths(false)) + macro('eachInstalledFolder', paths(true).toReversed())
}
