import type { AppConfig } from '@common/app'
import { defineStore } from 'pinia'
import { computed, shallowRef, type Ref } from 'vue'
import { utilsManager } from '@/foundation/platform/platform'
import { loadBrowserPlugins, withPluginStatus, type BrowserPluginItem } from './browsers/browser-plugins'
import { useUpdates } from './updates/use-updates'

/** A source that fails leaves the value as it was. */
async function fill<T>(target: Ref<T>, source: Promise<T>): Promise<void> {
  try {
    target.value = await source
  } catch (error) {
    console.error(error)
  }
}

/** Facts about the installed application, its updates, and the browsers that robots can drive. */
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
      fill(appVersion, utilsManager.getAppVersion()),
      fill(appPath, utilsManager.getAppPath()),
      fill(userPath, utilsManager.getUserPath()),
      fill(buildInfo, utilsManager.getBuildInfo()),
      fill(systemInfo, utilsManager.getSystemEnv()),
      fill(config, utilsManager.getAppConfig()),
    ])
  }

  const browserPlugins = shallowRef<BrowserPluginItem[]>([])

  function changeBrowserPlugin(type: BrowserPluginItem['type'], changes: Partial<BrowserPluginItem>): void {
    browserPlugins.value = browserPlugins.value.map((item) =>
      item.type === type ? { ...item, ...changes } : item,
    )
  }

  async function refreshBrowserPluginStatus(): Promise<void> {
    // The engine may not have answered when the page started.
    if (!browserPlugins.value.length) return void (browserPlugins.value = await loadBrowserPlugins())
    // An installation may have begun or ended meanwhile.
    for (const { loading, ...item } of await withPluginStatus(browserPlugins.value)) {
      changeBrowserPlugin(item.type, item)
    }
  }

  return {
    appInfo,
    browserPlugins,
    load,
    loadBrowserPlugins: () => fill(browserPlugins, loadBrowserPlugins()),
    changeBrowserPlugin,
    refreshBrowserPluginStatus,
    ...useUpdates(appInfo),
  }
})
