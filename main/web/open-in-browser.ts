import { shell } from 'electron'
import { log } from '../base/log'
import { isHarmless } from './local-service'

/** Web addresses, and those of people: for others the system would start a program of the writer's choice. */
export async function openInBrowser(address: string): Promise<void> {
  try {
    const { protocol } = new URL(address)
    if (!/^(https?|mailto|tel):$/.test(protocol)) throw new Error(`Not a web address: ${protocol}`)
    if (!isHarmless(address)) throw new Error('The local service takes no orders from a link.')
    await shell.openExternal(address)
  } catch (error) {
    log.error('Failed to open URL in browser:', error)
  }
}
