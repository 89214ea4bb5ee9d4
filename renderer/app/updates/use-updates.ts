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
  /** Ready to be installed. */
  downloaded: boolean
  manifest?: UpdateManifest
  checkLoading: boolean
  progress?: UpdateProgress
  error?: string
  /** The user has asked for the last check, and sees its failures. */
  manualSession: boolean
}

/** The version that was last shown since the client has started: each focus of its window finds the update anew. */
const SHOWN_VERSION = 'shownUpdateVersion'

function putOffVersions(): unknown[] {
  const versions = parseJson(storage.get(CLOSE_UPDATE_MODAL_VERSION))
  return Array.isArray(versions) ? versions : []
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

/** The updates' part of the application's store: checks, downloads, and what the user is told of them. */
export function useUpdates(appInfo: ComputedRef<{ appVersion: string; offline: boolean }>) {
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
    if (manual) tellOutcome(result)
  }

  function tellOutcome({ couldUpdate, downloaded, manifest }: UpdateCheckResult): void {
    // The shell's answer to a check that it has not made has no manifest, not even an empty one.
    if (manifest === undefined && appInfo.value.offline) return void message.info(t('updater.offline'))
    if (manifest === undefined) return void message.error(t('updater.checkFailed'))
    // An updater that is not active has asked no feed.
    if (manifest === null && !couldUpdate) return void message.warning(t('updater.unavailable'))
    if (!couldUpdate || downloaded) return showUpdaterModal()
    // Whoever has asked sees it once it is there, though it may have been shown before.
    storage.remove(SHOWN_VERSION, 'sessionStorage')
    // Of a download that has failed already, the progress panel tells.
    if (!updaterState.error) void message.info(t('updater.stillDownloading', { version: manifest?.version }))
  }

  function showUpdaterModal(): void {
    const { couldUpdate, downloaded, manifest } = updaterState
    const needUpdate = couldUpdate && downloaded
    if (needUpdate && manifest) storage.set(SHOWN_VERSION, manifest.version, 'sessionStorage')
    void updaterModal.open({
      needUpdate,
      latestVersion: (needUpdate && manifest?.version) || appInfo.value.appVersion,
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
    if (version && putOffVersions().includes(version)) return console.log('新的版本已经被拒绝更新，不提示')
    if (!version || version !== storage.get(SHOWN_VERSION, 'sessionStorage')) showUpdaterModal()
  }

  function onUpdaterError(payload?: string | UpdateError): void {
    const text = updateErrorText(payload)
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
