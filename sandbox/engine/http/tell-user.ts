import type { FastifyRequest } from 'fastify'
import type { SchedulerEvent } from '../../../common/engine-events'
import { type Bilingual, inLanguageOf } from '../base/language'

/** Says in the main window what the answer to this request has no room for. */
export function tellUser(
  { emit }: { emit: (event: SchedulerEvent) => void },
  request: FastifyRequest,
  text: Bilingual,
): void {
  emit({ type: 'tip', msg: inLanguageOf(request, text) })
}
