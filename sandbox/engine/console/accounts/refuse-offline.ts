import { Failure } from '../../base/failure'
import type { Engine } from '../../state/engine'

/** Accounts live on the console, which offline use does without. */
export function refuseOffline({ isOffline }: Engine): void {
  if (!isOffline) return
  throw new Failure({
    'zh-CN': '离线模式下无法登录或退出，请先退出离线模式',
    'en-US': 'Offline use knows no signing in or out: exit offline mode first',
  })
}
