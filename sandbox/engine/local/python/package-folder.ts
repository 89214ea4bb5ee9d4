import { cpSync, existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join, resolve, sep } from 'node:path'

/**
 * Converts the name of a Python package so that names can be compared. Upper and lower case are equal in
 * these names, and so are `-`, `_` and `.`. Extras, as in `name[extra]`, are not part of the name.
 */
const normalizeName = (name: string) =>
  name
    .replace(/\[.*/, '')
    .replace(/[-_.]+/g, '_')
    .toLowerCase()

/**
 * Lists the Python packages in a folder. For each package, pip has created a subfolder such as
 * `name-1.0.dist-info`. The field `notes` is the name of this subfolder.
 */
export function listInstalledPackages(folder: string): { name: string; version: string; notes: string }[] {
  return (existsSync(folder) ? readdirSync(folder) : []).flatMap((notes) => {
    const [, name, version] = /^(.+)-([^-]+)\.dist-info$/.exec(notes) ?? []
    return name && version ? [{ name: normalizeName(name), version, notes }] : []
  })
}

export const findInstalledVersion = (folder: string, packageName: string): string | undefined =>
  listInstalledPackages(folder).find(({ name }) => name === normalizeName(packageName))?.version

function removePackage(folder: string, notes: string): void {
  for (const line of readFileSync(join(folder, notes, 'RECORD'), 'utf8').split('\n')) {
    const file = resolve(folder, /^"?(.*?)"?,[^,]*,[^,]*$/.exec(line)?.[1] ?? '')
    if (file.startsWith(resolve(folder) + sep)) rmSync(file, { force: true, recursive: true })
  }
  rmSync(join(folder, notes), { force: true, recursive: true })
}

/**
 * Copies newly installed packages to the folder of a robot, and removes the old versions there. pip can't
 * install directly to this folder: it would keep the `.dist-info` folders of the old versions, and delete
 * subfolders that several packages share.
 */
export function copyNewPackages(fromFolder: string, toFolder: string): void {
  const names = listInstalledPackages(fromFolder).map(({ name }) => name)
  for (const { name, notes } of listInstalledPackages(toFolder)) {
    if (names.includes(name)) removePackage(toFolder, notes)
  }
  cpSync(fromFolder, toFolder, { recursive: true })
}
