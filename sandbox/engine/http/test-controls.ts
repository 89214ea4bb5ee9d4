import { setTimeout as sleep } from 'node:timers/promises'
import type { FastifyInstance } from 'fastify'
import type { SchedulerEvent } from '../../../common/engine-events'
import { letTestsChangeResponses } from './response-variants'

/**
 * A response that a test has prepared for one path. The server sends this response instead of the usual one.
 */
export interface PreparedAnswer {
  path: string
  /**
   * HTTP status of the prepared response. If `status`, `body` and `isSilent` are all missing, the server only
   * waits for `delayMs`, and then sends the usual response.
   */
  status?: number
  body?: unknown
  isSilent?: boolean
  headers?: Record<string, string>
  delayMs?: number
}

export interface SeenRequest {
  method: string
  url: string
  headers: Record<string, unknown>
  body: unknown
}

/**
 * The sandbox engine has protections that another engine may lack. For example, it rejects requests of
 * foreign web pages. Tests can switch these protections off, to show that the client doesn't rely on them.
 */
export interface Guard {
  isOff: boolean
}

/**
 * Adds requests with which a test can prepare responses, send events to the client, and read the requests
 * that the server has received.
 */
export function addTestControls(
  app: FastifyInstance,
  emit: (event: SchedulerEvent) => void,
  guard: Guard,
): void {
  const prepared = new Map<string, PreparedAnswer>()
  const seen: SeenRequest[] = []
  letTestsChangeResponses(app)

  app.post<{ Body: PreparedAnswer }>('/test/answer', ({ body }, reply) => {
    prepared.set(body.path, body)
    return reply.code(204).send()
  })
  app.post('/test/reset', (_, reply) => {
    prepared.clear()
    seen.length = 0
    return reply.code(204).send()
  })
  app.post<{ Body: SchedulerEvent }>('/test/emit', ({ body }, reply) => {
    emit(body)
    return reply.code(204).send()
  })
  app.post('/test/unguarded', (_, reply) => {
    guard.isOff = true
    return reply.code(204).send()
  })
  app.get('/test/requests', () => seen)

  app.addHook('preHandler', async ({ method, url, headers, body }, reply) => {
    if (url.startsWith('/test/')) return
    seen.push({ method, url, headers, body })
    const answer = prepared.get(new URL(url, 'http://localhost').pathname)
    if (!answer) return
    await sleep(answer.delayMs)
    if (answer.isSilent) return reply.hijack()
    void reply.headers(answer.headers ?? {})
    if (answer.status || answer.body) return reply.code(answer.status ?? 200).send(answer.body)
  })
}
