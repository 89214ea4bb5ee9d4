/*
 * Stores files sent by pages and hands them out again. The content goes to the upload folder under
 * a new id, while name and type go to the `uploads` table under the same id, which is the answer
 * and later the `fileId` of the download.
 */
import { createWriteStream, mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { Failure } from '../failure'
import { newId } from '../new-id'
import { sendFile } from '../send-file'
import type { Handler, RequestFamily } from '../service'

/** A file that a page has sent; its content lies in the upload folder under its id. */
export interface Upload {
  name: string
  mimeType: string
}

export const uploadRequests: RequestFamily = ({ post, bare }, { state: { uploads, uploadFolder } }) => {
  const upload: Handler = async (_, request) => {
    const part = await request.file()
    if (part?.fieldname !== 'file') throw new Failure('The part "file" is missing.')
    const id = newId()
    const content = join(uploadFolder, id)
    mkdirSync(uploadFolder, { recursive: true })
    try {
      // Rejects if either the incoming stream or the write fails, so a broken upload ends in the
      // catch block, which removes the partial file.
      await pipeline(part.file, createWriteStream(content))
    } catch (error) {
      rmSync(content, { force: true })
      throw error
    }
    // The row is added only after the content is complete, so no id leads to half a file.
    return uploads.put({ id, name: part.filename, mimeType: part.mimetype }).id
  }
  post('/api/resource/file/upload', upload)
  post('/api/resource/file/upload-video', upload)
  bare('GET', '/api/resource/file/download', (args, reply) => {
    const id = args.text('fileId')
    if (!uploads.has(id)) return reply.code(404).send()
    const { name, mimeType } = uploads.get(id)
    // Header values cannot carry arbitrary characters, so the name is percent-encoded: `my
    // plan.pdf` becomes `my%20plan.pdf`.
    void reply.header('Content-Disposition', `inline; filename*=UTF-8''${encodeURIComponent(name)}`)
    return sendFile(reply, join(uploadFolder, id), mimeType)
  })
}
