import { cpSync, existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join, resolve, sep } from 'node:path'

/**
 * Converts a package name so that it can be compared. Upper and lower case are the same for Python packages,
 * and so are `-`, `_` and `.`. Extras, as in `name[extra]`, are not part of the name.
 */
const normalizeName = (name: string) =>
  name
    .replace(/\[.*/, '')
    .replace(/[-_.]+/g, '_')
    .toLowerCase()

/**
 * Lists the Python packages in a folder. pip creates a folder such as `name-1.0.dist-info` for each package
 * that it installs. The field `notes` is the name of that folder.
 */
export function listInstalledPackages(folder: string) {
  return (existsSync(folder) ? readdirSync(folder) : []).flatMap((notes) => {
    const [, name, version] = /^(.+)-([^-]+)\.dist-info$/.exec(notes) ?? []
    return name && version ? [{ name: normalizeName(name), version, notes }] : []
  })
}

export const findInstalledVersion = (folder: string, packageName: string) =>
  listInstalledPackages(folder).find(({ name }) => name === normalizeName(packageName))?.version

function removePackage(folder: string, notes: string): void {
  for (const line of readFileSync(join(folder, notes, 'RECORD'), 'utf8').split('\n')) {
    const file = resolve(folder, /^"?(.*?)"?,[^,]*,[^,]*$/.exec(line)?.[1] ?? '')
    if (file.startsWith(resolve(folder) + sep)) rmSync(file, { force: true, recursive: true })
  }
  rmSync(join(folder, notes), { force: true, recursive: true })
}

/**
 * Copies newly installed packages to the folder of a robot, where they replace their older versions. If pip
 * installed directly to this folder, it would keep the `.dist-info` folder of the old version, and would
 * delete subfolders that several packages share.
 */
export function copyNewPackages(sourceFolder: string, folder: string): void {
  const names = listInstalledPackages(sourceFolder).map(({ name }) => name)
  for (const { name, notes } of listInstalledPackages(folder)) {
    if (names.includes(name)) removePackage(folder, notes)
  }
  cpSync(sourceFolder, folder, { recursive: true })
}
