import { mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { patiently } from './patiently'

/** Whoever reads the file, and whenever this process ends, it is whole: the old content or the new one. */
export function writeWhole(file: string, content: string): void {
  mkdirSync(dirname(file), { recursive: true })
  patiently(() => writeFileSync(`${file}.new`, content))
  patiently(() => renameSync(`${file}.new`, file))
}
