import type { BrowserWindow } from 'electron'
import type { PageChannel, PageChannels } from '@common/channels'
import { getMainWindow } from './window-stack'

const THROTTLE_WINDOW_MS = 1000

/**
 * Messages that follow each other too quickly are dropped. This doesn't apply to these channels, because no
 * later message repeats the content of a dropped one.
 */
const BYPASS_CHANNELS: readonly PageChannel[] = ['update-available', 'update-downloaded', 'update-error']

export function deliver<C extends PageChannel>(
  channel: C,
  message: PageChannels[C],
  window: BrowserWindow | undefined = getMainWindow(),
): void {
  if (!window || window.isDestroyed()) return
  window.webContents.send(channel, message)
}

/**
 * Returns a function that decides whether a message may be sent. It allows at most one message per channel in
 * each period.
 */
export function createPerChannelThrottler(periodMs: number): (channel: string) => boolean {
  const lastDelivery = new Map<string, number>()
  return (channel) => {
    const now = performance.now()
    if (now - (lastDelivery.get(channel) ?? -Infinity) < periodMs) return false
    lastDelivery.set(channel, now)
    return true
  }
}

const mayDeliver = createPerChannelThrottler(THROTTLE_WINDOW_MS)

/**
 * Sends a message to a page. If messages on the same channel follow each other too quickly, only some of them
 * are sent.
 */
export function mainToRender<C extends PageChannel>(
  channel: C,
  message: PageChannels[C],
  window?: BrowserWindow,
): void {
  if (BYPASS_CHANNELS.includes(channel) || mayDeliver(channel)) deliver(channel, message, window)
}
