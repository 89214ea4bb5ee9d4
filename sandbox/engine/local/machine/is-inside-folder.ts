import path, { type PlatformPath } from 'node:path'

type PathFunctions = Pick<PlatformPath, 'relative' | 'isAbsolute' | 'sep'>

/** Whether a file is in a folder or in one of its subfolders. Also true for the folder itself. */
export function isInsideFolder(
  folder: string,
  file: string,
  { relative, isAbsolute, sep }: PathFunctions = path,
): boolean {
  const relativePath = relative(folder, file)
  // On Windows, the result of `relative` is an absolute path if the file is on another drive.
  return relativePath !== '..' && !relativePath.startsWith(`..${sep}`) && !isAbsolute(relativePath)
}
