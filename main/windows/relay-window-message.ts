import type { BrowserWindow } from 'electron'
import { WINDOW_NAME, type W2WMessage } from '@common/windows'
import { log } from '../base/log'
import { deliver } from './messages'
import { getMainWindow, getWindowFromLabel, getWindowLabel } from './window-stack'

const KINDS: readonly string[] = Object.values(WINDOW_NAME)

/**
 * Whether a message with the sender `from` may come from the window with this label. Both must be equal,
 * except that the label may end with an id, such as `userform-123`.
 */
function mayUseName(label: string | undefined, from: string): boolean {
  if (label === from) return true
  return !!label && !KINDS.includes(label) && KINDS.includes(from) && label.startsWith(`${from}-`)
}

/**
 * Forwards a message from one window to another. Drops the message if its field `from` doesn't name the
 * window that has really sent it.
 */
export function relayWindowMessage(sender: BrowserWindow | null, message: W2WMessage): void {
  const { from, target, type } = message
  // Don't write the data of the message to the log, because it may be a password that the user has typed into
  // a form.
  log.info('w2w', JSON.stringify({ from, target, type }))
  if (!sender || !mayUseName(getWindowLabel(sender), from)) {
    log.warn(`w2w dropped: it did not come from the window ${from}`)
    return
  }
  deliver('w2w', message, (target && getWindowFromLabel(target)) || getMainWindow())
}
