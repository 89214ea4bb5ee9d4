import { onWorkspaceChange } from '@/account/on-workspace-change'
import { usePermissionStore } from '@/account/permission-store'
import { useUserStore } from '@/account/user-store'
import { useAppConfigStore } from '@/app/app-config'
import { useUserSetting } from '@/app/settings/user-setting'
import { closeDraftChatOfOthers } from '@/automation/run/draft-chat'
import { ignoreTold } from '@/foundation/page/failures'
import { http_default } from '@/foundation/transport/http'
import { utilsManager } from '@/foundation/platform/platform'
import { announceUser, followSchedulingMode } from './announce-user'

/** By then the first screen has its rows, also on a slow line. */
const FIRST_SCREEN_TIME = 5000

export function whenLoaded(action: () => void): void {
  if (document.readyState === 'complete') action()
  else window.addEventListener('load', action, { once: true })
}

function loadStores(): void {
  const appConfig = useAppConfigStore()
  void usePermissionStore().initPermission()
  void appConfig.load()
  void appConfig.loadBrowserPlugins()
  void useUserSetting().load()
  useUserStore().getUserInfo().then(closeDraftChatOfOthers).catch(ignoreTold)
}

/** A robot that is opened later finds it there. */
function loadEditorAhead(): void {
  const parts = [import('@/screens/editor/Arrange.vue'), import('@/screens/editor/EditorPage.vue')]
  Promise.all(parts).catch(console.warn)
}

/** Opens the way to the services, on the port that the boot page has left. */
export function startUp(): void {
  void announceUser()
  onWorkspaceChange(followSchedulingMode)
  http_default.init()
  http_default.resolveReadyPromise()
  loadStores()
  void import('@/app/plugins/extension-manager')
  // Starts the engine where the boot page has not; a page in an ordinary browser has no shell to ask.
  utilsManager.invoke('main_window_onload').catch((error) => console.warn(error))
  setTimeout(() => requestIdleCallback(loadEditorAhead), FIRST_SCREEN_TIME)
}
