import { shell } from 'electron'
import { log } from '../base/log'
import { isSafeToOpen } from './local-server'

/**
 * Opens a web, mail or phone address outside the client. Refuses all other addresses, because they could
 * start any program on the computer.
 */
export async function openInBrowser(address: string): Promise<void> {
  try {
    const { protocol } = new URL(address)
    if (!/^(https?|mailto|tel):$/.test(protocol)) throw new Error(`Not a web address: ${protocol}`)
    if (!isSafeToOpen(address)) throw new Error('The local service takes no orders from a link.')
    await shell.openExternal(address)
  } catch (error) {
    log.error('Failed to open URL in browser:', error)
  }
}
