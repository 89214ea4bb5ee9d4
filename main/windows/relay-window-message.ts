import type { BrowserWindow } from 'electron'
import { WINDOW_NAME, type W2WMessage } from '@common/windows'
import { log } from '../base/log'
import { deliver } from './messages'
import { getMainWindow, getWindowFromLabel, getWindowLabel } from './window-stack'

const KINDS: readonly string[] = Object.values(WINDOW_NAME)

/**
 * Whether a window may send messages under the name `from`. This name is the window's label or, if the label
 * ends with an id, such as `userform-123`, the part before the id.
 */
function mayUseName(label: string | undefined, from: string): boolean {
  if (label === from) return true
  return !!label && !KINDS.includes(label) && KINDS.includes(from) && label.startsWith(`${from}-`)
}

/** Sends a message from one window to another, if the sender uses its own name. */
export function relayWindowMessage(sender: BrowserWindow | null, message: W2WMessage): void {
  const { from, target, type } = message
  // The data of a message may be a password from a form, so don't log it.
  log.info('w2w', JSON.stringify({ from, target, type }))
  if (!sender || !mayUseName(getWindowLabel(sender), from)) {
    log.warn(`w2w dropped: it did not come from the window ${from}`)
    return
  }
  deliver('w2w', message, (target && getWindowFromLabel(target)) || getMainWindow())
}
