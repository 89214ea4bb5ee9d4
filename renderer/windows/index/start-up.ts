import { onWorkspaceChange } from '@/account/on-workspace-change'
import { usePermissionStore } from '@/account/permission-store'
import { useUserStore } from '@/account/user-store'
import { useAppConfigStore } from '@/app/app-config'
import { useUserSetting } from '@/app/settings/user-setting'
import { closeDraftChatOfOtherUser } from '@/automation/run/draft-chat'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { http_default } from '@/foundation/transport/http'
import { utilsManager } from '@/foundation/platform/platform'
import { informEngineOfSignIn, continueSchedulingMode } from './inform-engine-of-sign-in'

/**
 * Time in milliseconds after which the files of the editor are loaded in advance. Until then, the first
 * screen needs the connection to load its own data.
 */
const FIRST_SCREEN_TIME = 5000

export function runAfterPageLoad(action: () => void): void {
  if (document.readyState === 'complete') action()
  else window.addEventListener('load', action, { once: true })
}

function loadStores(): void {
  const appConfig = useAppConfigStore()
  void usePermissionStore().initPermission()
  void appConfig.load()
  void appConfig.loadBrowserPlugins()
  void useUserSetting().load()
  useUserStore().getUserInfo().then(closeDraftChatOfOtherUser).catch(rethrowUnlessReported)
}

/** Loads the files of the editor in advance, so that robots open faster. */
function loadEditorAhead(): void {
  const parts = [import('@/screens/editor/Arrange.vue'), import('@/screens/editor/EditorPage.vue')]
  Promise.all(parts).catch(console.warn)
}

/**
 * Called when the page of the main window has loaded. Allows requests to the engine's local server, whose
 * port the start page has stored. Also loads the data that all screens need.
 */
export function startMainPage(): void {
  void informEngineOfSignIn()
  onWorkspaceChange(continueSchedulingMode)
  http_default.init()
  http_default.resolveReadyPromise()
  loadStores()
  void import('@/app/plugins/extension-manager')
  // Starts the engine if the start page hasn't done this. In an ordinary web browser, the call fails, because
  // there is no Electron.
  utilsManager.invoke('main_window_onload').catch((error) => console.warn(error))
  setTimeout(() => requestIdleCallback(loadEditorAhead), FIRST_SCREEN_TIME)
}
