import type { SchedulerEvent } from '../../../common/engine-events'
import type { Session } from './rows/session'
import type { State } from './state'

/** The data and functions that all request handlers of the sandbox engine can use. */
export interface Engine {
  workFolder: string
  /**
   * Whether the client is used without an account (offline mode). The user is then never asked to sign in.
   */
  isOffline: boolean
  /** Sends an event to the client's main window. */
  emit: (event: SchedulerEvent) => void
  /**
   * Returns the session of the signed-in user. Throws an error if nobody is signed in; the client then shows
   * the sign-in page.
   */
  session: () => Session
  /** The stored data of the user's current workspace. Data of other workspaces isn't included. */
  state: State
  /**
   * The stored data of all workspaces. Use this only for features that connect workspaces, such as team
   * markets, and for work that continues after a request: by then, the user may have changed to another
   * workspace.
   */
  wholeState: State
}
