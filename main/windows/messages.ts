import type { BrowserWindow } from 'electron'
import type { PageChannel, PageChannels } from '@common/channels'
import { getMainWindow } from './window-stack'

const THROTTLE_WINDOW_MS = 1000

/** Messages on these channels are never dropped, because no later message repeats their content. */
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
 * Returns a function that decides whether a message may be sent: at most one
 * message per channel in each period.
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

/** Sends a message to a page, but drops messages that follow each other too quickly on the same channel. */
export function mainToRender<C extends PageChannel>(
  channel: C,
  message: PageChannels[C],
  window?: BrowserWindow,
): void {
  if (BYPASS_CHANNELS.includes(channel) || mayDeliver(channel)) deliver(channel, message, window)
}
