import type { RequestGroup } from '../http/service'
import type { Engine } from '../state/engine'

/**
 * A function that adds handlers for related requests. Outside of the sandbox, the remote server answers these
 * requests. Their paths begin with `/api/`.
 */
export type ConsoleRequestGroup = RequestGroup<Engine>
