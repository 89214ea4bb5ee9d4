import { Failure } from './failure'
import type { Engine } from './service'
import type { State } from './state'

/** Who is signed in, and the workspace entered. */
export interface Session {
  accountId: string
  workspaceId: string
}

const SESSION_ID = 'current'

export const OFFLINE_SESSION: Session = { accountId: 'offline', workspaceId: '1' }

/** There is one for the whole service, since pages send no cookies. It outlives the client. */
export function currentSession({
  state: { sessions },
  isOffline,
}: Pick<Engine, 'state' | 'isOffline'>): Session | undefined {
  if (isOffline) return OFFLINE_SESSION
  return sessions.has(SESSION_ID) ? sessions.get(SESSION_ID) : undefined
}

/** Without a session, pages that hear of it go back to the sign-in. */
export function requireSession(engine: Engine): Session {
  const session = currentSession(engine)
  if (session) return session
  throw new Failure(
    { 'zh-CN': '登录已失效，请重新登录', 'en-US': 'You are no longer signed in. Please sign in again.' },
    { code: '401' },
  )
}

/** Accounts live on the console, which offline use does without. */
export function refuseOffline({ isOffline }: Engine): void {
  if (!isOffline) return
  throw new Failure({
    'zh-CN': '离线模式下无法登录或退出，请先退出离线模式',
    'en-US': 'Offline use knows no signing in or out: exit offline mode first',
  })
}

export function saveSession({ sessions }: State, session: Session): void {
  sessions.put({ ...session, id: SESSION_ID })
}

export function endSession({ sessions }: State): void {
  sessions.remove(SESSION_ID)
}
