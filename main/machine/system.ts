import { clipboard, globalShortcut } from 'electron'
import { log } from '../base/log'
import { runAndLogError } from '../base/run-and-log-error'

export async function writeClipboard(text: string): Promise<boolean> {
  try {
    await clipboard.writeText(text)
    return true
  } catch (error) {
    log.error('Failed to write text to clipboard:', error)
    return false
  }
}

export async function readClipboard(): Promise<string> {
  try {
    return await clipboard.readText()
  } catch (error) {
    log.error('Failed to read text from clipboard:', error)
    return ''
  }
}

/**
 * Reserves a keyboard shortcut, so that no other program reacts to it. The callback is empty, because a page
 * can't pass a function to Electron's main process.
 */
export async function reserveShortcut(accelerator: string): Promise<boolean> {
  const isRegistered = await runAndLogError('Error registering global shortcut:', () =>
    globalShortcut.register(accelerator, () => {}),
  )
  if (!isRegistered) log.error(`Failed to register global shortcut: ${accelerator}`)
  return isRegistered
}

export async function releaseShortcut(accelerator: string): Promise<true> {
  await runAndLogError('Error unregistering global shortcut:', () => globalShortcut.unregister(accelerator))
  return true
}

export async function releaseAllShortcuts(): Promise<true> {
  await runAndLogError('Error unregistering all global shortcuts:', () => globalShortcut.unregisterAll())
  return true
}
