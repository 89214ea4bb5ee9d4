import { access, mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { log } from '../base/log'
import { appWorkPath, windowBaseUrl } from '../base/paths'
import { stopBackendAndWait } from '../engine/control'
import { startEngineAtNextPageLoad } from '../engine/start'
import { askMainPageToClose } from '../windows/page-consent'
import { getMainWindow } from '../windows/window-stack'

const OFFLINE_FLAG = 'offline.flag'

function offlineFlagPath(): string {
  return join(appWorkPath, OFFLINE_FLAG)
}

/**
 * Whether offline mode is on. This is the case if a certain file exists, so that the client stays in offline
 * mode after a restart.
 */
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
 * Turns offline mode on or off. This restarts the engine, so the main window displays its start page again.
 * Returns false if the user cancels.
 */
export async function switchOfflineMode(offline: boolean): Promise<boolean> {
  if (!(await askMainPageToClose('page'))) return false
  log.info(`switchOfflineMode -> offline=${offline}`)
  await setOfflineFlag(offline)
  await stopBackendAndWait()
  startEngineAtNextPageLoad()

  const window = getMainWindow()
  if (window) {
    // If the session storage contains the key `launch`, the start page assumes that the engine is ready.
    // Remove this key, so that the page waits for the new engine.
    await window.webContents.executeJavaScript('sessionStorage.removeItem("launch")').catch(() => {})
    const url = `${windowBaseUrl}boot.html`
    await window.loadURL(url)
    log.info(`switchOfflineMode reloaded: ${url}`)
  }
  return true
}
