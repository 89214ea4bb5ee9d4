import { usePermissionStore } from '@/account/permission-store'
import { http_default } from '@/foundation/http'
import { utilsManager } from '@/foundation/platform'
import { taskNotify } from '@/foundation/trigger-tasks'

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
