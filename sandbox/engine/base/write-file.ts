import { mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { retryWhileFileLocked } from './retry-while-file-locked'

/**
 * Replaces the content of a file in one step, by renaming a temporary file. Even if the engine ends while it
 * is writing, the file contains either the complete old content or the complete new content.
 */
export function writeFileAtomically(file: string, content: string): void {
  mkdirSync(dirname(file), { recursive: true })
  retryWhileFileLocked(() => writeFileSync(`${file}.new`, content))
  retryWhileFileLocked(() => renameSync(`${file}.new`, file))
}
