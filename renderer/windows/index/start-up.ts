import { setAuthBaseUrl } from '@/account/auth/auth-http'
import { usePermissionStore } from '@/account/permission-store'
import { listenToEngine } from '@/foundation/platform/shell-events'
import { getApiBaseUrl } from '@/foundation/transport/env'
import { http_default } from '@/foundation/transport/http'
import { utilsManager } from '@/foundation/platform/platform'
import { storage } from '@/foundation/platform/storage'
import { taskNotify } from '@/api/engine/triggers'

export function whenLoaded(action: () => void): void {
  if (document.readyState === 'complete') action()
  else window.addEventListener('load', action, { once: true })
}

/** Opens the way to the services, on the port that the boot page has left. */
export function startUp(): void {
  void taskNotify({ event: 'login' })
  http_default.init()
  http_default.resolveReadyPromise()
  void usePermissionStore().initPermission()
  // Starts the engine where the boot page has not; a page in an ordinary browser has no shell to ask.
  utilsManager.invoke('main_window_onload').catch((error) => console.warn(error))
}

/** An engine that takes the place of one that broke down may listen on another port. */
export function followEngine(): void {
  listenToEngine(({ type, msg }) => {
    if (type !== 'sync_cancel') return
    storage.set('route_port', msg.route_port)
    http_default.init()
    setAuthBaseUrl(getApiBaseUrl())
  })
}
