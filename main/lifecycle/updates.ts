import { app } from 'electron'
import { autoUpdater, type UpdateInfo } from 'electron-updater'
import type { UpdateCheckResult, UpdateError, UpdateManifest, UpdateProgress } from '@common/app'
import type { ShellConfig } from '../base/config'
import { log } from '../base/log'
import { withTimeout } from '../base/with-timeout'
import { DOWNLOAD_FEED } from '../deployment'
import { mainToRender } from '../windows/messages'
import { isOfflineFlagSet } from './offline'

const STARTUP_DELAY_MS = 45_000
const DEFAULT_INTERVAL_MIN = 30
/**
 * `setInterval` supports at most 24.8 days. With a longer interval, it would call its function continuously.
 */
const LONGEST_INTERVAL_MIN = 24 * 24 * 60
const PROGRESS_MIN_INTERVAL_MS = 500
const DOWNLOAD_WAIT_MS = 500

/**
 * Returns the address of the server that offers updates. If `configuredUrl` is no valid URL, returns the
 * default address, because an invalid address would prevent the client from starting.
 */
export function getUpdateFeedUrl(configuredUrl: unknown): string {
  const address = String(configuredUrl ?? '').trim()
  return (URL.canParse(address) ? address : DOWNLOAD_FEED).replace(/\/?$/, '/')
}

export function getUpdateIntervalMinutes(configuredMinutes: unknown): number {
  const minutes = Number(configuredMinutes)
  return minutes > 0 ? Math.min(minutes, LONGEST_INTERVAL_MIN) : DEFAULT_INTERVAL_MIN
}

function convertUpdateInfo({ version, releaseDate, releaseNotes }: UpdateInfo): UpdateManifest {
  const body = Array.isArray(releaseNotes)
    ? releaseNotes.map(({ note }) => note ?? '').join('\n')
    : (releaseNotes ?? '')
  return { version, date: releaseDate, body }
}

function describeError(error: Error): UpdateError {
  return { code: 'code' in error ? String(error.code) : '', message: error.message || String(error) }
}

/**
 * Returns a function that decides whether the progress of a download is sent to the page. Each new whole
 * percentage is sent at once, smaller changes at most twice a second.
 */
export function createProgressThrottle(): (percent: number | undefined) => boolean {
  let lastSentIntPercent = -1
  let lastProgressSentAt = 0
  return (percent = 0) => {
    const whole = Math.floor(percent)
    const now = Date.now()
    if (whole === lastSentIntPercent && now - lastProgressSentAt < PROGRESS_MIN_INTERVAL_MS) return false
    lastSentIntPercent = whole
    lastProgressSentAt = now
    return true
  }
}

export function setUpUpdater(config: ShellConfig): void {
  const { remote_addr, update_feed_url, offline_mode } = config
  log.info(
    `[updater] config.remote_addr=${remote_addr} update_feed_url=${update_feed_url ?? '(default)'} offline_mode=${offline_mode}`,
  )
  const url = getUpdateFeedUrl(update_feed_url)
  autoUpdater.logger = log
  autoUpdater.autoInstallOnAppQuit = false
  autoUpdater.setFeedURL({ provider: 'generic', url })
  log.info(`[updater] feed → ${url}`)

  const shouldReport = createProgressThrottle()
  autoUpdater.on('update-available', (info) => {
    log.info(`[updater] update-available: ${info.version}`)
    mainToRender('update-available', JSON.stringify(convertUpdateInfo(info)))
  })
  autoUpdater.on('download-progress', (progress: UpdateProgress) => {
    if (shouldReport(progress.percent)) mainToRender('download-progress', JSON.stringify(progress))
  })
  autoUpdater.on('update-downloaded', (info) => {
    mainToRender('update-downloaded', JSON.stringify(convertUpdateInfo(info)))
  })
  autoUpdater.on('error', (error) => {
    const description = describeError(error)
    log.warn(`[updater] check/download failed (offline-safe log): ${description.message}`)
    mainToRender('update-error', JSON.stringify(description))
  })
}

async function isDownloaded(download: Promise<unknown>): Promise<boolean> {
  return withTimeout(download, DOWNLOAD_WAIT_MS).then(
    () => true,
    () => false,
  )
}

export async function checkForUpdates(): Promise<UpdateCheckResult> {
  if (await isOfflineFlagSet()) {
    log.info('[updater] offline.flag set — skip update check (zero network)')
    return { couldUpdate: false }
  }
  try {
    const check = await autoUpdater.checkForUpdates()
    const couldUpdate = check?.isUpdateAvailable ?? false
    return {
      couldUpdate,
      downloaded: couldUpdate && !!check?.downloadPromise && (await isDownloaded(check.downloadPromise)),
      manifest: check ? convertUpdateInfo(check.updateInfo) : null,
    }
  } catch {
    // The updater also emits an `error` event, whose handler has already reported this error.
    return { couldUpdate: false }
  }
}

let checking = false

async function probe(reason: 'startup' | 'interval' | 'focus'): Promise<void> {
  if (checking) return
  checking = true
  try {
    const { couldUpdate, manifest } = await checkForUpdates()
    if (couldUpdate) {
      log.info(`[updateService] new version available (${reason}): ${manifest?.version ?? '?'}`)
    }
  } catch (error) {
    log.warn(`[updateService] probe error (${reason}, silent):`, error)
  } finally {
    checking = false
  }
}

const onFocus = () => void probe('focus')

let timers: { startup: NodeJS.Timeout; interval: NodeJS.Timeout } | undefined

export function startUpdateProbing(config: ShellConfig): void {
  if (timers) return
  const minutes = getUpdateIntervalMinutes(config.update_check_interval_min)
  timers = {
    startup: setTimeout(() => void probe('startup'), STARTUP_DELAY_MS),
    interval: setInterval(() => void probe('interval'), minutes * 60_000),
  }
  app.on('browser-window-focus', onFocus)
  log.info(
    `[updateService] probing enabled: interval=${minutes}min (+focus, +startup@${STARTUP_DELAY_MS / 1000}s); offline-gated`,
  )
}

export function stopUpdateProbing(): void {
  clearTimeout(timers?.startup)
  clearInterval(timers?.interval)
  timers = undefined
  app.off('browser-window-focus', onFocus)
}
