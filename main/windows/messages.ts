import type { BrowserWindow } from 'electron'
import type { PageChannel, PageChannels } from '@common/channels'
import { getMainWindow } from './window-stack'

const THROTTLE_WINDOW_MS = 1000

/** Each of these tells something that no later message repeats. */
const BYPASS_CHANNELS: readonly PageChannel[] = ['update-available', 'update-downloaded', 'update-error']

export function deliver<C extends PageChannel>(
  channel: C,
  message: PageChannels[C],
  window: BrowserWindow | undefined = getMainWindow(),
): void {
  if (!window || window.isDestroyed()) return
  window.webContents.send(channel, message)
}

/** Lets the first message of a channel through, then drops what follows within the given time. */
export function createPerChannelThrottler(windowMs: number): (channel: string) => boolean {
  const lastDelivery = new Map<string, number>()
  return (channel) => {
    const now = performance.now()
    if (now - (lastDelivery.get(channel) ?? -Infinity) < windowMs) return false
    lastDelivery.set(channel, now)
    return true
  }
}

const mayDeliver = createPerChannelThrottler(THROTTLE_WINDOW_MS)

/** Like `deliver`, for messages that may come faster than a page needs them. */
export function mainToRender<C extends PageChannel>(
  channel: C,
  message: PageChannels[C],
  window?: BrowserWindow,
): void {
  if (BYPASS_CHANNELS.includes(channel) || mayDeliver(channel)) deliver(channel, message, window)
}
