import type { UpdateCheckResult, UpdateError, UpdateManifest, UpdateProgress } from '@common/app'
import { union } from 'es-toolkit'
import { reactive, type ComputedRef } from 'vue'
import { parseJson } from '@/foundation/helpers/parse-json'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { updaterManager } from '@/foundation/platform/platform'
import { storage } from '@/foundation/platform/storage'
import { CLOSE_UPDATE_MODAL_VERSION } from '../constants'
import { updaterModal } from './updater-modal'

interface UpdaterState {
  couldUpdate: boolean
  /** Whether the update was downloaded completely, so that it can be installed. */
  downloaded: boolean
  manifest?: UpdateManifest
  checkLoading: boolean
  progress?: UpdateProgress
  error?: string
  /**
   * Whether the user has started the last check for updates. After an automatic check, errors are only
   * displayed if a download is in progress.
   */
  manualSession: boolean
}

/**
 * Key for the session storage. The entry is the last version that the update dialog has offered. The client
 * finds the same update each time its window gets the focus, but the dialog should open only once.
 */
const SHOWN_VERSION_KEY = 'shownUpdateVersion'

function readPostponed(): unknown[] {
  const versions = parseJson(storage.get(CLOSE_UPDATE_MODAL_VERSION))
  return Array.isArray(versions) ? versions : []
}

function formatUpdateError(payload: string | UpdateError | undefined): string {
  const payloadText = typeof payload === 'string' ? payload : (JSON.stringify(payload) ?? '')
  try {
    const { code, message }: Partial<UpdateError> = JSON.parse(payloadText)
    return `${code ? `${code}: ` : ''}${message ?? ''}`.trim() || payloadText
  } catch {
    return payloadText
  }
}

/** Checks for new versions of the client, and informs the user. Used by the store `useAppConfigStore`. */
export function useUpdates(appInfo: ComputedRef<{ appVersion: string; offline: boolean }>) {
  const updaterState = reactive<UpdaterState>({
    couldUpdate: false,
    downloaded: false,
    checkLoading: false,
    manualSession: false,
  })

  async function checkUpdate(isStartedByUser = false): Promise<void> {
    if (updaterState.checkLoading) return
    Object.assign(updaterState, {
      checkLoading: true,
      progress: undefined,
      error: undefined,
      manualSession: isStartedByUser,
    })
    const result = await updaterManager.checkUpdate().catch((error): UpdateCheckResult => {
      console.error(error)
      return { couldUpdate: false }
    })
    const { couldUpdate, downloaded = false, manifest } = result
    Object.assign(updaterState, {
      checkLoading: false,
      couldUpdate,
      downloaded,
      manifest: manifest ?? undefined,
    })
    if (isStartedByUser) showCheckResult(result)
  }

  function showCheckResult({ couldUpdate, downloaded, manifest }: UpdateCheckResult): void {
    // `manifest` is undefined if Electron's main process hasn't checked for updates, or if the check has
    // failed.
    if (manifest === undefined && appInfo.value.offline) return void message.info(t('updater.offline'))
    if (manifest === undefined) return void message.error(t('updater.checkFailed'))
    // `manifest` is null if the updater is disabled and hasn't contacted the update server.
    if (manifest === null && !couldUpdate) return void message.warning(t('updater.unavailable'))
    if (!couldUpdate || downloaded) return showUpdaterModal()
    // The user has asked for this update. So open the dialog after the download, even if the dialog has
    // already offered this version before.
    storage.remove(SHOWN_VERSION_KEY, 'sessionStorage')
    // If the download has already failed, the progress panel displays the error.
    if (!updaterState.error) void message.info(t('updater.stillDownloading', { version: manifest?.version }))
  }

  function showUpdaterModal(): void {
    const { couldUpdate, downloaded, manifest } = updaterState
    const needUpdate = couldUpdate && downloaded
    if (needUpdate && manifest) storage.set(SHOWN_VERSION_KEY, manifest.version, 'sessionStorage')
    void updaterModal.open({
      needUpdate,
      latestVersion: (needUpdate && manifest?.version) || appInfo.value.appVersion,
      updateNote: manifest?.body,
    })
  }

  /** Postpones a version. The client doesn't offer it again unless the user checks for updates. */
  function rejectUpdate(version: string): void {
    storage.set(CLOSE_UPDATE_MODAL_VERSION, JSON.stringify(union(readPostponed(), [version])))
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
    if (version && readPostponed().includes(version)) return console.log('新的版本已经被拒绝更新，不提示')
    if (!version || version !== storage.get(SHOWN_VERSION_KEY, 'sessionStorage')) showUpdaterModal()
  }

  function onUpdaterError(payload?: string | UpdateError): void {
    const text = formatUpdateError(payload)
    if (!text) return
    if (updaterState.progress || updaterState.manualSession) updaterState.error = text
    else console.warn('[updater] error (silent, no visible download session):', text)
  }

  return {
    updaterState,
    checkUpdate,
    showUpdaterModal,
    quitAndInstall: () => updaterManager.quitAndInstall(),
    rejectUpdate,
    onUpdaterAvailable,
    onUpdaterProgress,
    onUpdaterDownloaded,
    onUpdaterError,
  }
}
