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

/** There is one for the whole service, since pages send no cookies. It outlives the client. */
export function currentSession({ state: { sessions }, isOffline }: SessionHolder): Session | undefined {
  if (isOffline) return OFFLINE_SESSION
  return sessions.has(SESSION_ID) ? sessions.get(SESSION_ID) : undefined
}

/** Without a session, pages that hear of it go back to the sign-in. */
export function requireSession(engine: SessionHolder): Session {
  const session = currentSession(engine)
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
