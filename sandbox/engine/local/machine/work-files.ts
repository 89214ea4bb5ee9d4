import { existsSync, realpathSync, statSync } from 'node:fs'
import { basename, dirname, join, resolve } from 'node:path'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { writeFileAtomically } from '../../base/write-file'
import { createInvalidRequestError } from '../../http/arguments'
import { sendFile } from '../../http/send-file'
import { getStateFolder } from '../../state/state'
import type { LocalRequestGroup } from '../local-request-group'
import { isInsideFolder } from './is-inside-folder'

/**
 * File systems allow names of 255 bytes. The limit is lower here, because a file is first written under a
 * temporary name, which is a little longer.
 */
const LONGEST_NAME_BYTES = 250
const LONGEST_PATH_BYTES = 1000

function isValidPath(path: string): boolean {
  const fits = (text: string, bytes: number) => Buffer.byteLength(text) <= bytes
  return !path.includes('\0') && fits(path, LONGEST_PATH_BYTES) && fits(basename(path), LONGEST_NAME_BYTES)
}

function isFolder(path: string): boolean {
  return existsSync(path) && statSync(path).isDirectory()
}

/**
 * Returns the path after following all symbolic links. The file itself may be missing, but its folder must
 * exist.
 */
function resolveLinks(path: string): string {
  try {
    return realpathSync(path)
  } catch {
    if (isFolder(dirname(path))) return join(realpathSync(dirname(path)), basename(path))
    throw new Failure(t('文件夹不存在', 'There is no such folder'), { status: 404 })
  }
}

/**
 * Returns the absolute path of a file that the client wants to read or write. Throws a Failure if the file is
 * outside the work folder, or if it belongs to the engine's own data.
 */
function resolveWorkFile(workFolder: string, path: string): string {
  if (!isValidPath(path)) throw createInvalidRequestError('No file can have this path.')
  const root = realpathSync(workFolder)
  const file = resolveLinks(resolve(root, path))
  if (!isInsideFolder(root, file) || isInsideFolder(getStateFolder(root), file)) {
    throw new Failure(t('无权访问该文件', 'This file is out of reach'), { status: 403 })
  }
  return file
}

export const workFileRequests: LocalRequestGroup = ({ post, bare }, { workFolder }) => {
  bare('POST', '/scheduler/file/read', (args, reply) =>
    sendFile(reply, resolveWorkFile(workFolder, args.text('path'))),
  )
  post('/scheduler/file/write', (args) => {
    if (args.text('mode') !== 'w') throw new Failure('Files can only be replaced, with the mode "w".')
    const file = resolveWorkFile(workFolder, args.text('path'))
    if (isFolder(file)) throw createInvalidRequestError('This path names a folder.')
    writeFileAtomically(file, args.optionalText('content'))
  })
}
