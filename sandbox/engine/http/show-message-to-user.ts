import type { FastifyRequest } from 'fastify'
import type { SchedulerEvent } from '../../../common/engine-events'
import { type Bilingual, translateForUser } from '../base/language'

/** Shows a message to the user in the main window. Used for messages that can't be part of the response. */
export function showMessageToUser(
  { emit }: { emit: (event: SchedulerEvent) => void },
  request: FastifyRequest,
  text: Bilingual,
): void {
  emit({ type: 'tip', msg: translateForUser(request, text) })
}
