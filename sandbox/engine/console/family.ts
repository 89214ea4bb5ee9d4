import type { RequestFamily } from '../http/service'
import type { Engine } from '../state/engine'

/** Answers under `/api/`; but for signing in, only those who have a session reach it. */
export type ConsoleFamily = RequestFamily<Engine>
