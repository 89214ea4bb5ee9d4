import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { app } from 'electron'
import { log } from '../base/log'

/**
 * Turns off the HTTP cache of Electron's browser. The cache would store responses on the disk for weeks
 * without encryption, and some responses contain the access code of a mailbox. Must be called before Electron
 * is ready.
 */
export function disableHttpCache(): void {
  app.commandLine.appendSwitch('disable-http-cache')
  // Delete the cache that earlier versions of the client have left.
  rm(join(app.getPath('sessionData'), 'Cache'), { recursive: true, force: true }).catch((error) =>
    log.error("The browser's cache could not be removed:", error),
  )
}
