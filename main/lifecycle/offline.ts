import { access, mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { log } from '../base/log'
import { appWorkPath, windowBaseUrl } from '../base/paths'
import { stopBackendAndWait } from '../engine/control'
import { startEngineAtNextLoad } from '../engine/start'
import { mayLeaveMainPage } from '../windows/page-consent'
import { getMainWindow } from '../windows/window-stack'

const OFFLINE_FLAG = 'offline.flag'

function offlineFlagPath(): string {
  return join(appWorkPath, OFFLINE_FLAG)
}

/** Offline use is a file, so that it outlives the client; only its presence counts. */
export async function isOfflineFlagSet(): Promise<boolean> {
  return access(offlineFlagPath()).then(
    () => true,
    () => false,
  )
}

export async function setOfflineFlag(on: boolean): Promise<void> {
  await mkdir(appWorkPath, { recursive: true })
  if (on) await writeFile(offlineFlagPath(), 'offline\n')
  else await rm(offlineFlagPath(), { force: true })
  log.info(`offline.flag ${on ? 'written' : 'removed'}: ${offlineFlagPath()}`)
}

/**
 * Starts over from the boot page, with a fresh engine that finds the flag as it now is. Answers false when the
 * user would rather stay.
 */
export async function switchOfflineMode(offline: boolean): Promise<boolean> {
  if (!(await mayLeaveMainPage('page'))) return false
  log.info(`switchOfflineMode -> offline=${offline}`)
  await setOfflineFlag(offline)
  await stopBackendAndWait()
  startEngineAtNextLoad()

  const window = getMainWindow()
  if (window) {
    // Without its launch mark the boot page shows the engine's start instead of going straight to the sign-in.
    await window.webContents.executeJavaScript('sessionStorage.removeItem("launch")').catch(() => {})
    const url = `${windowBaseUrl}boot.html`
    await window.loadURL(url)
    log.info(`switchOfflineMode reloaded: ${url}`)
  }
  return true
}
