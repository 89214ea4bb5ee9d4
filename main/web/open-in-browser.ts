import { shell } from 'electron'
import { log } from '../base/log'
import { isHarmless } from './local-service'

/** Web addresses only: the system would start a program for others. */
export async function openInBrowser(address: string): Promise<void> {
  try {
    const { protocol } = new URL(address)
    if (!/^https?:$/.test(protocol)) throw new Error(`Not a web address: ${protocol}`)
    if (!isHarmless(address)) throw new Error('The local service takes no orders from a link.')
    await shell.openExternal(address)
  } catch (error) {
    log.error('Failed to open URL in browser:', error)
  }
}
