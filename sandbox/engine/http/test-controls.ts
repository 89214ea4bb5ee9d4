import { setTimeout as sleep } from 'node:timers/promises'
import type { FastifyInstance } from 'fastify'
import type { SchedulerEvent } from '../../../common/engine-events'
import { addVariants } from './variants'

/** What a test has asked for on a path, in place of what would be answered there. */
export interface PreparedAnswer {
  path: string
  /** Without any of the next three, the usual answer follows the delay. */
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

/** What the service does for its own protection, and may not be relied on. */
export interface Guard {
  isOff: boolean
}

/** Lets a test steer the service and look into it. */
export function addTestControls(
  app: FastifyInstance,
  emit: (event: SchedulerEvent) => void,
  guard: Guard,
): void {
  const prepared = new Map<string, PreparedAnswer>()
  const seen: SeenRequest[] = []
  addVariants(app)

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
