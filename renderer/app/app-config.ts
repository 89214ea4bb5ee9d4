import type { AppConfig } from '@common/app'
import { defineStore } from 'pinia'
import { computed, shallowRef, type Ref } from 'vue'
import { utilsManager } from '@/foundation/platform/platform'
import {
  loadBrowserPlugins,
  addPluginStatusToBrowsers,
  type BrowserPluginItem,
} from './browsers/browser-plugins'
import { useUpdates } from './updates/use-updates'

/** Stores the result of a request in a ref. If the request fails, the ref keeps its old value. */
async function storeResult<T>(target: Ref<T>, request: Promise<T>): Promise<void> {
  try {
    target.value = await request
  } catch (error) {
    console.error(error)
  }
}

/** Contains information about the installed client, its updates, and the browsers that robots can control. */
export const useAppConfigStore = defineStore('appConfig', () => {
  const appVersion = shallowRef('')
  const appPath = shallowRef('')
  const userPath = shallowRef('')
  const buildInfo = shallowRef('')
  const systemInfo = shallowRef('')
  const config = shallowRef<AppConfig>({
    app_edition: 'saas',
    app_auth_type: 'casdoor',
    offline_mode: false,
  })
  const appInfo = computed(() => ({
    appVersion: appVersion.value,
    appPath: appPath.value,
    userPath: userPath.value,
    buildInfo: buildInfo.value,
    systemInfo: systemInfo.value,
    appEdition: config.value.app_edition,
    appAuthType: config.value.app_auth_type,
    remotePath: config.value.remote_addr ?? '',
    offline: Boolean(config.value.offline_mode),
  }))

  async function load(): Promise<void> {
    await Promise.all([
      storeResult(appVersion, utilsManager.getAppVersion()),
      storeResult(appPath, utilsManager.getAppPath()),
      storeResult(userPath, utilsManager.getUserPath()),
      storeResult(buildInfo, utilsManager.getBuildInfo()),
      storeResult(systemInfo, utilsManager.getSystemEnv()),
      storeResult(config, utilsManager.getAppConfig()),
    ])
  }

  const browserPlugins = shallowRef<BrowserPluginItem[]>([])

  function changeBrowserPlugin(type: BrowserPluginItem['type'], changes: Partial<BrowserPluginItem>): void {
    browserPlugins.value = browserPlugins.value.map((item) =>
      item.type === type ? { ...item, ...changes } : item,
    )
  }

  async function refreshBrowserPluginStatus(): Promise<void> {
    // The list of browsers is still empty if the engine was starting when the list was first requested. In
    // this case, load the whole list.
    if (!browserPlugins.value.length) return void (browserPlugins.value = await loadBrowserPlugins())
    // Don't change `loading`, which is true while an extension is being installed. The installation may have
    // started or ended during this request.
    for (const { loading, ...item } of await addPluginStatusToBrowsers(browserPlugins.value)) {
      changeBrowserPlugin(item.type, item)
    }
  }

  return {
    appInfo,
    browserPlugins,
    load,
    loadBrowserPlugins: () => storeResult(browserPlugins, loadBrowserPlugins()),
    changeBrowserPlugin,
    refreshBrowserPluginStatus,
    ...useUpdates(appInfo),
  }
})
