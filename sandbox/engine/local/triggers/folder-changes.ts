import { readdirSync, statSync } from 'node:fs'
import { basename, extname, join } from 'node:path'
import { escapeRegExp } from 'es-toolkit'

/**
 * Maximum number of files and folders to watch. All of them are read every second, so more of them would take
 * too long.
 */
const MOST_ENTRIES = 5000

/**
 * The files of a folder, by their paths. `identity` stays the same if a file is renamed. `state` changes if
 * the content of a file is changed.
 */
export type Listing = Map<string, { identity: string; state: string }>

interface FileChange {
  event: 'create' | 'delete' | 'update' | 'rename'
  /** The path of the changed file. For a renamed file, the old path and the new path. */
  paths: string[]
}

/**
 * Lists the files of a folder. A missing folder is treated like an empty one, and links to other folders are
 * not followed.
 */
export function listFolder(rootFolder: string, withSubfolders: boolean): Listing {
  const listing: Listing = new Map()
  const folders = statSync(rootFolder, { throwIfNoEntry: false }) ? [rootFolder] : []
  for (const folder of folders) {
    for (const entry of readdirSync(folder, { withFileTypes: true })) {
      if (listing.size + folders.length > MOST_ENTRIES) {
        throw new Error(`Watching more than ${MOST_ENTRIES} files takes the real engine.`)
      }
      const path = join(folder, entry.name)
      if (entry.isDirectory() && withSubfolders) folders.push(path)
      const file = entry.isFile() && statSync(path, { throwIfNoEntry: false })
      if (!file) continue
      listing.set(path, {
        identity: `${file.ino} ${file.birthtimeMs}`,
        state: `${file.size} ${file.mtimeMs}`,
      })
    }
  }
  return listing
}

export function findChanges(before: Listing, after: Listing): FileChange[] {
  const gone = new Map(
    [...before].flatMap(([path, file]) => (after.has(path) ? [] : [[file.identity, path]])),
  )
  const changes = [...after].flatMap(([path, { identity, state }]): FileChange[] => {
    const former = before.get(path)
    if (former) return former.state === state ? [] : [{ event: 'update', paths: [path] }]
    const formerPath = gone.get(identity)
    gone.delete(identity)
    return [formerPath ? { event: 'rename', paths: [formerPath, path] } : { event: 'create', paths: [path] }]
  })
  return [...changes, ...[...gone.values()].map((path): FileChange => ({ event: 'delete', paths: [path] }))]
}

/**
 * Whether the name of a file matches a pattern. A pattern is either a file type, such as `.csv` or `csv`, or
 * a file name in which `*` stands for any text and `?` for any character.
 */
export function matchesPattern(filePath: string, pattern: string): boolean {
  const wanted = pattern.trim()
  if (extname(filePath).toLowerCase() === `.${wanted.toLowerCase()}`) return true
  const wildcard = escapeRegExp(wanted.replace(/^\./, '*.'))
  return new RegExp(`^${wildcard.replaceAll('\\*', '.*').replaceAll('\\?', '.')}$`, 'i').test(
    basename(filePath),
  )
}
