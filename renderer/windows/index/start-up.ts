import { onWorkspaceChange } from '@/account/on-workspace-change'
import { usePermissionStore } from '@/account/permission-store'
import { useUserStore } from '@/account/user-store'
import { useAppConfigStore } from '@/app/app-config'
import { useUserSetting } from '@/app/settings/user-setting'
import { closeDraftChatOfOtherUser } from '@/automation/run/draft-chat'
import { ignoreReportedFailure } from '@/foundation/page/failures'
import { http_default } from '@/foundation/transport/http'
import { utilsManager } from '@/foundation/platform/platform'
import { informEngineOfSignIn, continueSchedulingMode } from './inform-engine-of-sign-in'

/**
 * When to load the files of the editor, in milliseconds after the start. By then, the first screen has loaded
 * its data, even on a slow connection.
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
  useUserStore().getUserInfo().then(closeDraftChatOfOtherUser).catch(ignoreReportedFailure)
}

/** Loads the files of the editor in advance, so that robots open faster. */
function loadEditorAhead(): void {
  const parts = [import('@/screens/editor/Arrange.vue'), import('@/screens/editor/EditorPage.vue')]
  Promise.all(parts).catch(console.warn)
}

/**
 * Called when the main page has loaded. Allows requests to the local service, whose port the boot page has
 * stored, and loads the data that all screens need.
 */
export function startMainPage(): void {
  void informEngineOfSignIn()
  onWorkspaceChange(continueSchedulingMode)
  http_default.init()
  http_default.resolveReadyPromise()
  loadStores()
  void import('@/app/plugins/extension-manager')
  // Start the engine if the boot page hasn't done this. In an ordinary browser, this call fails because there
  // is no shell.
  utilsManager.invoke('main_window_onload').catch((error) => console.warn(error))
  setTimeout(() => requestIdleCallback(loadEditorAhead), FIRST_SCREEN_TIME)
}
