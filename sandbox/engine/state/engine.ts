import type { SchedulerEvent } from '../../../common/engine-events'
import type { Session } from './rows/session'
import type { State } from './state'

/** What every family of requests is handed. */
export interface Engine {
  workFolder: string
  /** Its user works without the console, and is never asked to sign in. */
  isOffline: boolean
  /** Tells the main window, over the shell. */
  emit: (event: SchedulerEvent) => void
  /** Fails with the code to sign in again where there is none. */
  session: () => Session
  /** What the session's workspace sees: the rows of all others are "not found". */
  state: State
  /** Only for what crosses workspaces, such as a market, and for work that outlasts its request. */
  wholeState: State
}
