import type { SchedulerEvent } from '../../../common/engine-events'
import type { Session } from './rows/session'
import type { State } from './state'

/** The data and functions that all request handlers of the sandbox engine can use. */
export interface Engine {
  workFolder: string
  /** Whether the client is in offline mode. The user is then never asked to sign in. */
  isOffline: boolean
  /** Sends an event to the client's main window. */
  emit: (event: SchedulerEvent) => void
  /**
   * Returns the session of the signed-in user. Throws if nobody is signed in; pages then show the sign-in
   * page.
   */
  session: () => Session
  /** The data of the workspace that the user is working in. Data of other workspaces can't be found here. */
  state: State
  /**
   * The data of all workspaces. Use this only for features that connect workspaces, such as markets, and for
   * work that continues after its request, since the user may then be in another workspace.
   */
  wholeState: State
}
