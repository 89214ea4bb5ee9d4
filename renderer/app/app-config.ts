import type { AppConfig, UpdateError, UpdateManifest, UpdateProgress } from '@common/app'
import { union } from 'es-toolkit'
import { defineStore } from 'pinia'
import { computed, reactive, shallowRef, type Ref } from 'vue'
import { loadBrowserPlugins, withPluginStatus, type BrowserPluginItem } from './browsers/browser-plugins'
import { CLOSE_UPDATE_MODAL_VERSION } from '@/app/constants'
import { message } from '@/foundation/page/feedback'
import { t } from '@/foundation/i18n/i18n'
import { updaterModal } from './updates/updater-modal'
import { updaterManager, utilsManager } from '@/foundation/platform/platform'
import { storage } from '@/foundation/platform/storage'

interface UpdaterState {
  couldUpdate: boolean
  /** Ready to be installed. */
  downloaded: boolean
  manifest?: UpdateManifest
  checkLoading: boolean
  progress?: UpdateProgress
  error?: string
  /** The user has asked for the last check, and sees its failures. */
  manualSession: boolean
}

/** A source that fails leaves the value as it was. */
async function fill<T>(target: Ref<T>, source: Promise<T>): Promise<void> {
  try {
    target.value = await source
  } catch (error) {
    console.error(error)
  }
}

function putOffVersions(): unknown[] {
  try {
    const versions: unknown = JSON.parse(storage.get(CLOSE_UPDATE_MODAL_VERSION) ?? '[]')
    return Array.isArray(versions) ? versions : []
  } catch {
    return []
  }
}

function updateErrorText(payload: string | UpdateError | undefined): string {
  const whole = typeof payload === 'string' ? payload : (JSON.stringify(payload) ?? '')
  try {
    const { code, message }: Partial<UpdateError> = JSON.parse(whole)
    return `${code ? `${code}: ` : ''}${message ?? ''}`.trim() || whole
  } catch {
    return whole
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

  const updaterState = reactive<UpdaterState>({
    couldUpdate: false,
    downloaded: false,
    checkLoading: false,
    manualSession: false,
  })

  async function checkUpdate(manual = false): Promise<void> {
    if (updaterState.checkLoading) return
    Object.assign(updaterState, {
      checkLoading: true,
      progress: undefined,
      error: undefined,
      manualSession: manual,
    })
    const result = await updaterManager.checkUpdate().catch((error) => {
      console.error(error)
      return { couldUpdate: false, downloaded: undefined, manifest: undefined }
    })
    const { couldUpdate, downloaded = false, manifest } = result
    Object.assign(updaterState, {
      checkLoading: false,
      couldUpdate,
      downloaded,
      manifest: manifest ?? undefined,
    })
    if (!manual) return
    // The shell's answer to a check that it could not make has no manifest, not even an empty one.
    if (manifest === undefined) void message.error(t('updater.checkFailed'))
    // An updater that is not active has asked no feed.
    else if (manifest === null && !couldUpdate) void message.warning(t('updater.unavailable'))
    else if (!couldUpdate || downloaded) showUpdaterModal()
    // Of a download that has failed already, the progress panel tells.
    else if (!updaterState.error)
      void message.info(t('updater.stillDownloading', { version: manifest?.version }))
  }

  function showUpdaterModal(): void {
    const { couldUpdate, downloaded, manifest } = updaterState
    const needUpdate = couldUpdate && downloaded
    void updaterModal.open({
      needUpdate,
      latestVersion: (needUpdate && manifest?.version) || appVersion.value,
      updateNote: manifest?.body,
    })
  }

  /** Puts a version off: it is not offered again by itself. */
  function rejectUpdate(version: string): void {
    storage.set(CLOSE_UPDATE_MODAL_VERSION, JSON.stringify(union(putOffVersions(), [version])))
  }

  function onUpdaterAvailable(payload: string | UpdateManifest): void {
    try {
      updaterState.manifest = typeof payload === 'string' ? JSON.parse(payload) : payload
      updaterState.couldUpdate = true
    } catch (error) {
      console.error(error)
    }
  }

  function onUpdaterProgress(progress: UpdateProgress): void {
    Object.assign(updaterState, { progress, error: undefined, couldUpdate: true })
  }

  function onUpdaterDownloaded(): void {
    Object.assign(updaterState, { downloaded: true, progress: undefined, error: undefined })
    const version = updaterState.manifest?.version
    if (version && putOffVersions().includes(version)) console.log('新的版本已经被拒绝更新，不提示')
    else showUpdaterModal()
  }

  function onUpdaterError(payload?: string | UpdateError): void {
    const text = updateErrorText(payload)
    if (!text) return
    if (updaterState.progress || updaterState.manualSession) updaterState.error = text
    else console.warn('[updater] error (silent, no visible download session):', text)
  }

  const browserPlugins = shallowRef<BrowserPluginItem[]>([])

  function changeBrowserPlugin(type: BrowserPluginItem['type'], changes: Partial<BrowserPluginItem>): void {
    browserPlugins.value = browserPlugins.value.map((item) =>
      item.type === type ? { ...item, ...changes } : item,
    )
  }

  async function refreshBrowserPluginStatus(): Promise<void> {
    // An installation may have begun or ended meanwhile.
    for (const { loading, ...item } of await withPluginStatus(browserPlugins.value)) {
      changeBrowserPlugin(item.type, item)
    }
  }

  return {
    appInfo,
    updaterState,
    browserPlugins,
    load,
    loadBrowserPlugins: () => fill(browserPlugins, loadBrowserPlugins()),
    checkUpdate,
    showUpdaterModal,
    quitAndInstall: () => updaterManager.quitAndInstall(),
    rejectUpdate,
    changeBrowserPlugin,
    refreshBrowserPluginStatus,
    onUpdaterAvailable,
    onUpdaterProgress,
    onUpdaterDownloaded,
    onUpdaterError,
  }
})
