import { Failure } from '../base/failure'
import { t } from '../base/language'
import type { Session } from './rows/session'
import type { State } from './state'

interface SessionHolder {
  state: State
  isOffline: boolean
}

const SESSION_ID = 'current'

export const OFFLINE_SESSION: Session = { accountId: 'offline', workspaceId: '1' }

/**
 * Returns the session of the signed-in user, or undefined if nobody is signed in. Only one user can be signed
 * in at a time, because the client's requests contain no cookies that would distinguish several sessions.
 */
export function findCurrentSession({ state: { sessions }, isOffline }: SessionHolder): Session | undefined {
  if (isOffline) return OFFLINE_SESSION
  return sessions.has(SESSION_ID) ? sessions.get(SESSION_ID) : undefined
}

/**
 * Returns the session of the signed-in user. If nobody is signed in, throws an error with the code 401, for
 * which the client shows the sign-in page.
 */
export function requireSession(engine: SessionHolder): Session {
  const session = findCurrentSession(engine)
  if (session) return session
  throw new Failure(t('登录已失效，请重新登录', 'You are no longer signed in. Please sign in again.'), {
    code: '401',
  })
}

export function saveSession({ sessions }: State, session: Session): void {
  sessions.put({ ...session, id: SESSION_ID })
}

export function endSession({ sessions }: State): void {
  sessions.remove(SESSION_ID)
}
