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
 * Returns the current session, if there is one. The service has only one session, because pages don't send
 * cookies. The session is stored, so it remains valid after a restart of the client.
 */
export function findCurrentSession({ state: { sessions }, isOffline }: SessionHolder): Session | undefined {
  if (isOffline) return OFFLINE_SESSION
  return sessions.has(SESSION_ID) ? sessions.get(SESSION_ID) : undefined
}

/**
 * Returns the current session. Throws an error with the code 401 if nobody is signed in; pages then show the
 * sign-in page.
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
