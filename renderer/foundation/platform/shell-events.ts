import type { PageChannel, PageChannels } from '@common/channels'
import type { SchedulerEvent } from '@common/engine-events'
import { tryOnScopeDispose } from '@vueuse/core'
import { base64ToString } from '../helpers/data-urls'
import { quoteLongNumbers } from '../transport/exact-numbers'
import { utilsManager } from './platform'

/**
 * Calls `listener` for each message that Electron's main process sends on this channel. Stops when the
 * calling Vue component is unmounted, or when the returned function is called.
 */
export function listenToShell<C extends PageChannel>(
  channel: C,
  listener: (payload: PageChannels[C]) => void,
): () => void {
  const stop = utilsManager.listenEvent(channel, listener)
  tryOnScopeDispose(stop)
  return stop
}

/**
 * Calls `listener` for each message that the engine sends to the main window, and for the progress of the
 * engine's start. Stops when the calling Vue component is unmounted, or when the returned function is called.
 */
export function listenToEngine(listener: (event: SchedulerEvent) => void): () => void {
  return listenToShell('scheduler-event', (payload) => {
    const event = parseEvent(payload)
    if (!event) return
    // Write only the type of the message to the log: the message itself may contain a password.
    console.log('主进程消息: ', event.type)
    listener(event)
  })
}

function parseEvent(payload: string): SchedulerEvent | undefined {
  try {
    const event = JSON.parse(quoteLongNumbers(base64ToString(payload)))
    return event?.type && event
  } catch {
    return undefined
  }
}
