import { createWriteStream, mkdirSync, openSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { FastifyRequest } from 'fastify'
import { newId } from '../../base/new-id'
import { createInvalidRequestError } from '../../http/arguments'
import { sendFile } from '../../http/send-file'
import type { Handler } from '../../http/service'
import { canReadSharedUpload } from '../../state/market-apps'
import type { Upload } from '../../state/rows/upload'
import type { ConsoleRequestGroup } from '../console-request-group'

/**
 * Writes an uploaded file to `filePath`. If the upload is incomplete, throws an error that reports an invalid
 * request. Errors of the file system are thrown unchanged.
 */
async function saveUpload(request: FastifyRequest, filePath: string): Promise<Omit<Upload, 'workspaceId'>> {
  try {
    const part = await request.file()
    if (part?.fieldname !== 'file') throw new Error('The part "file" is missing.')
    // Check whether the upload has already failed. In this case, `pipeline` would wait forever.
    if (part.file.destroyed) throw new Error('The body is cut short.')
    // Open the file immediately. Otherwise, the stream would open the file later, perhaps after `rmSync`
    // below has deleted it, and would create it again.
    await pipeline(part.file, createWriteStream(filePath, { fd: openSync(filePath, 'w') }))
    return { name: part.filename, mimeType: part.mimetype }
  } catch (error) {
    rmSync(filePath, { force: true })
    throw error instanceof Error && !('syscall' in error) ? createInvalidRequestError(error.message) : error
  }
}

export const uploadRequests: ConsoleRequestGroup = ({ post, bare }, { state, wholeState, session }) => {
  const { uploads, uploadFolder } = state

  const upload: Handler = async (_, request) => {
    // Read the user's workspace before the upload, because the user may change to another workspace while a
    // large file is being uploaded.
    const { workspaceId } = session()
    const id = newId()
    mkdirSync(uploadFolder, { recursive: true })
    const file = await saveUpload(request, join(uploadFolder, id))
    return wholeState.uploads.put({ id, workspaceId, ...file }).id
  }
  post('/api/resource/file/upload', upload)
  post('/api/resource/file/upload-video', upload)
  bare('GET', '/api/resource/file/download', (args, reply) => {
    const id = args.text('fileId')
    if (!uploads.has(id) && !canReadSharedUpload(wholeState, session(), id)) return reply.code(404).send()
    const { name, mimeType } = wholeState.uploads.get(id)
    void reply.header('Content-Disposition', `inline; filename*=UTF-8''${encodeURIComponent(name)}`)
    return sendFile(reply, join(uploadFolder, id), mimeType)
  })
}
