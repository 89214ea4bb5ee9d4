import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Engine } from '../../state/engine'

/**
 * Throws an error in offline mode. Nobody can sign in then, because accounts are managed by the remote
 * server.
 */
export function assertOnline({ isOffline }: Engine): void {
  if (!isOffline) return
  throw new Failure(
    t(
      '离线模式下无法登录或退出，请先退出离线模式',
      'Offline use knows no signing in or out: exit offline mode first',
    ),
  )
}
