import { readdirSync } from 'node:fs'
import { join, relative, win32 } from 'node:path'

const macro = (name: string, paths: readonly string[]) =>
  [`!macro ${name} DO`, ...paths.map((path) => `  !insertmacro \${DO} "${path}"`), '!macroend\n'].join('\n')

/** For `build/installer.nsh`: macros that do something with each file, and each folder, of the packed program. */
export function installedFiles(program: string): string {
  const entries = readdirSync(program, { recursive: true, withFileTypes: true }).map((entry) => ({
    isFolder: entry.isDirectory(),
    path: relative(program, join(entry.parentPath, entry.name)).replaceAll('/', win32.sep),
  }))
  const paths = (isFolder: boolean) =>
    entries.flatMap((entry) => (entry.isFolder === isFolder ? entry.path : [])).toSorted()
  // A folder can be removed only after those in it.
  return macro('eachInstalledFile', paths(false)) + macro('eachInstalledFolder', paths(true).toReversed())
}
