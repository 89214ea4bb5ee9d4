import { createWriteStream, mkdirSync, openSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { FastifyRequest } from 'fastify'
import { newId } from '../../base/new-id'
import { malformed } from '../../http/arguments'
import { sendFile } from '../../http/send-file'
import type { Handler } from '../../http/service'
import { isSharedUpload } from '../../state/market-apps'
import type { Upload } from '../../state/rows/upload'
import type { ConsoleFamily } from '../family'

/** Writes the part "file" to the disk. A failure of the disk is the engine's; any other lies in the body. */
async function receive(request: FastifyRequest, content: string): Promise<Omit<Upload, 'workspaceId'>> {
  try {
    const part = await request.file()
    if (part?.fieldname !== 'file') throw new Error('The part "file" is missing.')
    // A stream that has failed already would keep the pipeline waiting.
    if (part.file.destroyed) throw new Error('The body is cut short.')
    // Opened at once: a stream opens its file later, which may be after the clean-up below.
    await pipeline(part.file, createWriteStream(content, { fd: openSync(content, 'w') }))
    return { name: part.filename, mimeType: part.mimetype }
  } catch (error) {
    rmSync(content, { force: true })
    throw error instanceof Error && !('syscall' in error) ? malformed(error.message) : error
  }
}

export const uploadRequests: ConsoleFamily = ({ post, bare }, { state, wholeState, session }) => {
  const { uploads, uploadFolder } = state

  const upload: Handler = async (_, request) => {
    // The user may enter another workspace while a long video arrives.
    const { workspaceId } = session()
    const id = newId()
    mkdirSync(uploadFolder, { recursive: true })
    const file = await receive(request, join(uploadFolder, id))
    return wholeState.uploads.put({ id, workspaceId, ...file }).id
  }
  post('/api/resource/file/upload', upload)
  post('/api/resource/file/upload-video', upload)
  bare('GET', '/api/resource/file/download', (args, reply) => {
    const id = args.text('fileId')
    if (!uploads.has(id) && !isSharedUpload(wholeState, session(), id)) return reply.code(404).send()
    const { name, mimeType } = wholeState.uploads.get(id)
    void reply.header('Content-Disposition', `inline; filename*=UTF-8''${encodeURIComponent(name)}`)
    return sendFile(reply, join(uploadFolder, id), mimeType)
  })
}
