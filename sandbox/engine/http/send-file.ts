/*
 * Streams a file from the disk as the response, with its size as the length, and reports a missing
 * file as a Failure with status 404.
 */
import { createReadStream, statSync } from 'node:fs'
import type { FastifyReply } from 'fastify'
import { Failure } from '../base/failure'
import { t } from '../base/language'

export function sendFile(
  reply: FastifyReply,
  file: string,
  contentType = 'application/octet-stream',
): FastifyReply {
  const stat = statSync(file, { throwIfNoEntry: false })
  // A folder exists but can't be streamed, so it counts as missing too.
  if (!stat?.isFile()) {
    throw new Failure(t('文件不存在', 'There is no such file'), { status: 404 })
  }
  return reply.type(contentType).header('Content-Length', stat.size).send(createReadStream(file))
}
