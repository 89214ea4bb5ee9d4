import type { RequestGroup } from '../http/service'
import type { Engine } from '../state/engine'

/**
 * Adds a group of requests that the console answers. Their paths begin with `/api/`. Most of them require
 * that the user is signed in.
 */
export type ConsoleRequestGroup = RequestGroup<Engine>
