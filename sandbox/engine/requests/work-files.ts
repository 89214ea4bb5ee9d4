import { realpathSync } from 'node:fs'
import { basename, dirname, join, relative, resolve, sep } from 'node:path'
import { Failure } from '../failure'
import { sendFile } from '../send-file'
import type { RequestFamily } from '../service'
import { stateFolder } from '../state'
import { writeWhole } from '../write-file'

function isInside(folder: string, file: string): boolean {
  const path = relative(folder, file)
  return path !== '..' && !path.startsWith(`..${sep}`)
}

/** Where a path really leads, though its last part may not be there yet. */
function realPath(path: string): string {
  try {
    return realpathSync(path)
  } catch {
    try {
      return join(realpathSync(dirname(path)), basename(path))
    } catch {
      throw new Failure({ 'zh-CN': '文件夹不存在', 'en-US': 'There is no such folder' }, { status: 404 })
    }
  }
}

/** The file that a page names, as long as it is one of the work folder's and not the engine's own. */
function workFile(workFolder: string, path: string): string {
  const root = realpathSync(workFolder)
  const file = realPath(resolve(root, path))
  if (!isInside(root, file) || isInside(stateFolder(root), file)) {
    throw new Failure({ 'zh-CN': '无权访问该文件', 'en-US': 'This file is out of reach' }, { status: 403 })
  }
  return file
}

export const workFileRequests: RequestFamily = ({ post, bare }, { workFolder }) => {
  bare('POST', '/scheduler/file/read', (args, reply) =>
    sendFile(reply, workFile(workFolder, args.text('path'))),
  )
  post('/scheduler/file/write', (args) => {
    if (args.text('mode') !== 'w') throw new Failure('Files can only be replaced, with the mode "w".')
    writeWhole(workFile(workFolder, args.text('path')), args.optional('content'))
  })
}
