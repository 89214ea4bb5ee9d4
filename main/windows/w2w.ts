import type { BrowserWindow } from 'electron'
import { WINDOW_NAME, type W2WMessage } from '@common/windows'
import { log } from '../base/log'
import { deliver } from './messages'
import { getMainWindow, getWindowFromLabel, labelOf } from './window-stack'

const KINDS: readonly string[] = Object.values(WINDOW_NAME)

/** A window speaks under its label; one whose label ends in an id of its own speaks as its kind. */
function maySpeakAs(label: string | undefined, from: string): boolean {
  if (label === from) return true
  return !!label && !KINDS.includes(label) && KINDS.includes(from) && label.startsWith(`${from}-`)
}

export function relayMessage(sender: BrowserWindow | null, message: W2WMessage): void {
  const { from, target, type } = message
  // What a message carries can be a password typed into a form.
  log.info('w2w', JSON.stringify({ from, target, type }))
  if (!sender || !maySpeakAs(labelOf(sender), from)) {
    log.warn(`w2w dropped: it did not come from the window ${from}`)
    return
  }
  deliver('w2w', message, (target && getWindowFromLabel(target)) || getMainWindow())
}
