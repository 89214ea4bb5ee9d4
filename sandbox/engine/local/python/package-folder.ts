import { cpSync, existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join, resolve, sep } from 'node:path'

/** Indexes tell names apart neither by case nor by their separators; extras are no part of a name. */
const normalName = (name: string) =>
  name
    .replace(/\[.*/, '')
    .replace(/[-_.]+/g, '_')
    .toLowerCase()

/** What pip has put into a folder, by the notes that it leaves there. */
export function packagesIn(folder: string) {
  return (existsSync(folder) ? readdirSync(folder) : []).flatMap((notes) => {
    const [, name, version] = /^(.+)-([^-]+)\.dist-info$/.exec(notes) ?? []
    return name && version ? [{ name: normalName(name), version, notes }] : []
  })
}

export const versionIn = (folder: string, packageName: string) =>
  packagesIn(folder).find(({ name }) => name === normalName(packageName))?.version

function removePackage(folder: string, notes: string): void {
  for (const line of readFileSync(join(folder, notes, 'RECORD'), 'utf8').split('\n')) {
    const file = resolve(folder, /^"?(.*?)"?,[^,]*,[^,]*$/.exec(line)?.[1] ?? '')
    if (file.startsWith(resolve(folder) + sep)) rmSync(file, { force: true, recursive: true })
  }
  rmSync(join(folder, notes), { force: true, recursive: true })
}

/**
 * Takes fresh packages into a folder, each in place of its former version. Left to itself, pip would keep that
 * version's notes, and wipe a subfolder that several packages share.
 */
export function takeOverPackages(fresh: string, folder: string): void {
  const names = packagesIn(fresh).map(({ name }) => name)
  for (const { name, notes } of packagesIn(folder)) if (names.includes(name)) removePackage(folder, notes)
  cpSync(fresh, folder, { recursive: true })
}
