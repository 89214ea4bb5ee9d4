import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Engine } from '../../state/engine'

/** Accounts live on the console, which offline use does without. */
export function refuseOffline({ isOffline }: Engine): void {
  if (!isOffline) return
  throw new Failure(
    t(
      '离线模式下无法登录或退出，请先退出离线模式',
      'Offline use knows no signing in or out: exit offline mode first',
    ),
  )
}
