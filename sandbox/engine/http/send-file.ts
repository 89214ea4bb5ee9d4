import { createReadStream, statSync } from 'node:fs'
import type { FastifyReply } from 'fastify'
import { Failure } from '../base/failure'

export function sendFile(reply: FastifyReply, file: string, type = 'application/octet-stream'): FastifyReply {
  const stat = statSync(file, { throwIfNoEntry: false })
  if (!stat?.isFile()) {
    throw new Failure({ 'zh-CN': '文件不存在', 'en-US': 'There is no such file' }, { status: 404 })
  }
  return reply.type(type).header('Content-Length', stat.size).send(createReadStream(file))
}
