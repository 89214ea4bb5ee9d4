import path, { type PlatformPath } from 'node:path'

type Rules = Pick<PlatformPath, 'relative' | 'isAbsolute' | 'sep'>

/** Whether a file lies in a folder, or is that folder. */
export function isInside(folder: string, file: string, { relative, isAbsolute, sep }: Rules = path): boolean {
  const way = relative(folder, file)
  // No relative path leads to another drive.
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way)
}
