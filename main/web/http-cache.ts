import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { app } from 'electron'
import { log } from '../base/log'

/**
 * The browser would keep the service's answers on the disk, in the clear and for weeks; some hold the code of a
 * mailbox. Must be called before the application is ready.
 */
export function keepNoAnswers(): void {
  app.commandLine.appendSwitch('disable-http-cache')
  // Earlier versions of the client have kept them.
  rm(join(app.getPath('sessionData'), 'Cache'), { recursive: true, force: true }).catch((error) =>
    log.error("The browser's cache could not be removed:", error),
  )
}
